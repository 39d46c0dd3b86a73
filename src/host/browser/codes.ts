/*
 * Scans a code with the camera in a full-screen view and turns the view's outcome into either a
 * result or a thrown `scanCode:fail` object.
 */
import type { Codes } from '../contract'
import { showFullScreen } from './fullScreen'

export const codes: Codes = {
  available: () => !!navigator.mediaDevices?.getUserMedia,
  async scan() {
    if (!codes.available()) throw { message: 'scanCode:fail needs a camera and a secure address' }
    const { default: Scanner } = await import('./Scanner.vue')
    const found = await showFullScreen<{ text: string; codeType: string }>(Scanner, (answer, fail) => ({
      onFound: (text: string, codeType: string) => answer({ text, codeType }),
      onRefused: () => fail({ message: 'scanCode:fail No filming permission', errCode: 2 }),
    }))
    // Undefined comes from a cancel, from the back button, or from a second call while the view is
    // already open.
    if (!found) throw { message: 'scanCode:fail cancel' }
    return found
  },
}
