import { createApp } from 'vue'
import type { Codes } from '../contract'
import { takeBack } from '../pages/stack'

export const codes: Codes = {
  available: () => !!navigator.mediaDevices?.getUserMedia,
  async scan() {
    if (!codes.available()) throw { message: 'scanCode:fail needs a camera and a secure address' }
    const { default: Scanner } = await import('./Scanner.vue')
    const place = document.createElement('div')
    document.body.append(place)
    return new Promise((resolve, reject) => {
      const end = () => {
        letGo()
        view.unmount()
        place.remove()
      }
      const cancel = () => {
        end()
        reject({ message: 'scanCode:fail cancel' })
      }
      const letGo = takeBack({ close: cancel })
      const view = createApp(Scanner, {
        onFound(text: string, codeType: string) {
          end()
          resolve({ text, codeType })
        },
        onCancel: cancel,
        onRefused() {
          end()
          reject({ message: 'scanCode:fail No filming permission', errCode: 2 })
        },
      })
      view.mount(place)
    })
  },
}
