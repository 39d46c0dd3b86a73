/*
 * Starts the host with six routes that all show the same small component, so that tests can drive
 * navigation, messages and sound from outside. Each page writes its load, show, hide and unload
 * into one shared list and, on unload, sends its name to its opener. The host's objects and that
 * list are handed out through window.stage.
 */
import '@/host/browser'
import '@/look/tokens.css'
import '@/look/base.css'
import { defineComponent, h, ref } from 'vue'
import { codes, events, messages, onHide, onLoad, onShow, onUnload, pages, sound, usePage } from '@/host'
import { startHost } from '@/host/start'

/** What the pages heard, in order. */
const heard: string[] = []

const plain = defineComponent(() => {
  const page = usePage()
  const answer = ref('')
  const name = `${page.route} ${page.query.n ?? ''}`.trim()
  onLoad(() => heard.push(`load ${name}`))
  onShow(() => heard.push(`show ${name}`))
  onHide(() => heard.push(`hide ${name}`))
  onUnload(() => {
    heard.push(`unload ${name}`)
    page.opener.emit('bye', name)
  })
  // The `bye` handler closes over this instance's own answer, so with several pages of this kind
  // only the one whose button was tapped changes.
  return () =>
    h('div', { style: 'height: 1500px' }, [
      h('h2', name),
      h('p', { class: 'answer' }, answer.value),
      h('button', { onClick: () => pages.push('./b?n=1', { bye: (text: string) => (answer.value = text) }) }, 'open b'),
    ])
})

const load = async () => ({ default: plain })
const names = ['home', 'mine', 'x/a', 'x/b', 'x/c', 'x/d']
startHost(
  {
    pages: Object.fromEntries(names.map((name) => [name, { load, title: name }])),
    tabs: [
      { route: 'home', text: 'home', icon: 'home' },
      { route: 'mine', text: 'mine', icon: 'mine' },
    ],
    preload: {},
  },
  () => {},
)

declare global {
  interface Window {
    stage: {
      pages: typeof pages
      codes: typeof codes
      sound: typeof sound
      events: typeof events
      messages: typeof messages
      heard: string[]
    }
  }
}
window.stage = { pages, codes, sound, events, messages, heard }
