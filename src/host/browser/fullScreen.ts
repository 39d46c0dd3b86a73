import { createApp, type Component } from 'vue'
import { takeBack } from '../pages/stack'

/** Shows a view over the whole screen until it answers or fails. Its "cancel" and the phone's back button answer nothing. */
export async function showFullScreen<T>(
  view: Component,
  attributes: (answer: (value: T) => void, fail: (failure: object) => void) => Record<string, unknown>,
): Promise<T | undefined> {
  const place = document.createElement('div')
  document.body.append(place)
  let close = () => {}
  try {
    return await new Promise<T | undefined>((answer, fail) => {
      const cancel = () => answer(undefined)
      const app = createApp(view, { ...attributes(answer, fail), onCancel: cancel })
      const letGo = takeBack({ close: cancel })
      close = () => {
        letGo()
        app.unmount()
      }
      app.mount(place)
    })
  } finally {
    close()
    place.remove()
  }
}
