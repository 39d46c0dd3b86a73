import { reactive, ref, shallowReactive } from 'vue'
import { backTaker, takeBack } from '../pages/stack'

export interface Question {
  title?: string
  /** Always shown as text. */
  content: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
  confirmColour?: string
  /** Takes the question back when there is nothing to ask any more. */
  signal?: AbortSignal
}

interface ToastOptions {
  duration?: number
  icon?: 'none' | 'success' | 'error'
  mask?: boolean
}

interface Waiting<T, A> {
  what: T
  answer(value: A): void
}

export const toasts = reactive({ text: '', icon: 'none', mask: false, overPopup: false })
export const loadings = reactive({ text: '', shown: false, mask: false })
export const questions = shallowReactive<Waiting<Question, boolean | undefined>[]>([])
export const choices = shallowReactive<Waiting<string[], string | undefined>[]>([])

/** The second tap of a double tap must hit neither a question that has just come nor what one has just uncovered. */
export const settling = ref(false)
let settlingTimer: ReturnType<typeof setTimeout> | undefined
function settle(): void {
  clearTimeout(settlingTimer)
  settling.value = true
  settlingTimer = setTimeout(() => (settling.value = false), 300)
}

/** Waits in line behind what is asked already; the phone's back button answers with nothing. */
function ask<T, A>(line: Waiting<T, A>[], what: T, dismissed: A, signal?: AbortSignal): Promise<A> {
  return new Promise((resolve) => {
    const item: Waiting<T, A> = {
      what,
      answer(value) {
        if (!line.includes(item)) return
        line.splice(line.indexOf(item), 1)
        letGo()
        settle()
        resolve(value)
      },
    }
    // Enter answers the question, and would press the button behind it again.
    if (document.activeElement instanceof HTMLButtonElement) document.activeElement.blur()
    const letGo = takeBack({ close: () => line[0]!.answer(dismissed) })
    line.push(item)
    settle()
    signal?.addEventListener('abort', () => item.answer(dismissed))
  })
}

let letLoadingGo: (() => void) | undefined
let toastTimer: ReturnType<typeof setTimeout> | undefined

export const messages = {
  toast(text: string, { duration = 1500, icon = 'none', mask = false }: ToastOptions = {}): void {
    clearTimeout(toastTimer)
    Object.assign(toasts, { text, icon, mask, overPopup: !!backTaker() })
    toastTimer = setTimeout(() => (toasts.text = ''), duration)
  },
  /** `isOpen`: neither button was tapped. */
  async ask(question: Question): Promise<{ confirmed: boolean; isOpen?: boolean }> {
    const answer = await ask(questions, question, undefined, question.signal)
    return { confirmed: !!answer, isOpen: answer === undefined }
  },
  /** Lets the user choose one of a few texts from the bottom of the screen. */
  choose: (texts: string[]): Promise<string | undefined> => ask(choices, texts, undefined),
  loading(text = '', mask = false): void {
    Object.assign(loadings, { text, mask, shown: true })
    // Behind the mask nothing may move, not even back.
    letLoadingGo?.()
    letLoadingGo = mask ? takeBack({ close: () => {} }) : undefined
  },
  endLoading(): void {
    loadings.shown = false
    letLoadingGo?.()
    letLoadingGo = undefined
  },
}
