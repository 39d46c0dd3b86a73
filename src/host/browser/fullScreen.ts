import { createApp, type Component } from 'vue'
import { takeBack } from '../pages/stack'

const open = new Set<Component>()

/**
 * Shows a view over the whole screen until it answers or fails. Its "cancel" and the phone's back button answer nothing,
 * and neither does the second tap of a double tap: the same view would lie over what is typed in the first.
 */
export async function showFullScreen<T>(
  view: Component,
  attributes: (answer: (value: T) => void, fail: (failure: object) => void) => Record<string, unknown>,
): Promise<T | undefined> {
  if (open.has(view)) return undefined
  open.add(view)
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
    open.delete(view)
    close()
    place.remove()
  }
}
