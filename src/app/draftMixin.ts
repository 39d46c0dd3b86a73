import { onBeforeUnmount } from 'vue'
import { messages, onHide, onUnload } from '@/host'
import { appStore } from '@/store'
import { openDrafts, type Draft, type Lines } from '@/common/drafts'

/** How long typing must have paused before the draft is written: the whole document goes to the storage. */
const QUIET = 400

interface Drafted<T extends Lines> {
  /** What kind of document it is: "sales", "invetak". */
  kind: string
  /** What it is a change of, or was started from; "" for a new document. */
  origin(): string
  read(): Draft<T>
}

/** Keeps what is entered into a form with lines, and finds again what was left behind. */
export function draftMixin<T extends Lines>({ kind, origin, read }: Drafted<T>) {
  // A draft belongs to the company in which it was begun, and to nobody who signs in after.
  const user = appStore.userInfo._id
  const drafts = openDrafts<T>(kind, appStore.companyId)
  /** Nothing is written over a draft before its owner has said whether he wants it back. */
  let isAsked = true
  /** After a save there is nothing left to keep. */
  let isDone = false
  /** A document that was only looked at is not unfinished. */
  let isTouched = false
  const touch = () => void (isTouched = true)
  const touches = ['pointerdown', 'keydown', 'input']
  for (const event of touches) addEventListener(event, touch, { capture: true, passive: true })

  let writing: ReturnType<typeof setTimeout> | undefined
  function stopWriting(): void {
    clearTimeout(writing)
    writing = undefined
  }
  function writeNow(): void {
    if (writing === undefined) return
    stopWriting()
    if (isAsked && !isDone && appStore.userInfo._id === user) drafts.keep(origin(), read())
  }
  onHide(writeNow)
  onUnload(writeNow)
  addEventListener('pagehide', writeNow)

  /** A question that waits behind another must not outlive the form. */
  const gone = new AbortController()
  onBeforeUnmount(() => {
    gone.abort()
    stopWriting()
    drafts.close()
    removeEventListener('pagehide', writeNow)
    for (const event of touches) removeEventListener(event, touch, { capture: true })
  })

  return {
    saveSoon(): void {
      // A field that loses the focus as its page goes still tells what was typed; by then the form is empty.
      if (!isTouched || gone.signal.aborted) return
      clearTimeout(writing)
      writing = setTimeout(writeNow, QUIET)
    },
    find: () => drafts.find(origin()),
    async ask(question: { title: string; content: string; confirmText?: string; cancelText?: string }) {
      isAsked = false
      const { confirmed } = await messages.ask({ ...question, signal: gone.signal })
      isAsked = true
      return { confirmed, isGone: gone.signal.aborted }
    },
    /** What is held or not wanted any more is not unfinished as well. */
    drop(): void {
      stopWriting()
      drafts.drop(origin())
    },
    /** Keeps what was found for another form, or until it is known where it goes. */
    setAside: (found: Draft<T>) => drafts.setAside(origin(), found),
    finish(): void {
      isDone = true
      drafts.drop(origin())
    },
  }
}
