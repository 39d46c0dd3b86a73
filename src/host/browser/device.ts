/*
 * Answers what the app asks of the device from what a browser offers: theme, safe area, clipboard,
 * keyboard height and links to other programs. The chosen style and the last measured safe area
 * are kept for the whole page. What the browser cannot do is reported as a rejection with a
 * message.
 */
import type { Device, DeviceInfo, InterfaceStyle } from '../contract'
import { messages } from '../messages/state'

const dark = window.matchMedia('(prefers-color-scheme: dark)')
const systemTheme = () => (dark.matches ? 'dark' : 'light')
let chosen: InterfaceStyle = 'auto'

function paint(): void {
  const theme = chosen === 'auto' ? systemTheme() : chosen
  document.documentElement.classList.toggle('van-theme-dark', theme === 'dark')
}
// With a fixed style this repaints the same theme; only 'auto' follows the system.
dark.addEventListener('change', paint)

let measured: { window: string; area: DeviceInfo['safeArea'] } | undefined

/** Measuring lays the whole page out, and every bar asks: once for each size of the window is enough. */
function safeArea(): DeviceInfo['safeArea'] {
  // Turning the phone changes the key, say from 390x844 to 844x390, and so leads to a new
  // measurement.
  const size = `${window.innerWidth}x${window.innerHeight}`
  if (measured?.window !== size) measured = { window: size, area: measureSafeArea() }
  return measured.area
}

function measureSafeArea(): DeviceInfo['safeArea'] {
  const probe = document.createElement('div')
  // Scripts cannot read env() directly, but as padding it comes back from getComputedStyle in
  // pixels, "47px" for instance. The probe must be in the document for that, and hidden by
  // visibility, since it still needs its styles worked out.
  probe.style.cssText =
    'position:fixed;visibility:hidden;padding:env(safe-area-inset-top) env(safe-area-inset-right) env(safe-area-inset-bottom) env(safe-area-inset-left)'
  document.body.append(probe)
  const { paddingTop, paddingRight, paddingBottom, paddingLeft } = getComputedStyle(probe)
  const area = {
    top: parseFloat(paddingTop) || 0,
    right: parseFloat(paddingRight) || 0,
    bottom: parseFloat(paddingBottom) || 0,
    left: parseFloat(paddingLeft) || 0,
  }
  probe.remove()
  return area
}

function osName(): string {
  const agent = navigator.userAgent
  // The order matters, because one agent text can hold several of these names: Android's also
  // names Linux, and an iPad may call itself a Macintosh. Only its touch points tell that iPad
  // from a Mac.
  if (/harmony/i.test(agent)) return 'harmonyos'
  if (/android/i.test(agent)) return 'android'
  if (/iphone|ipad|ipod/i.test(agent) || (/macintosh/i.test(agent) && navigator.maxTouchPoints > 1)) return 'ios'
  return /windows/i.test(agent) ? 'windows' : /mac/i.test(agent) ? 'macos' : 'linux'
}

const unavailable = (what: string) => Promise.reject({ message: `${what} is not available` })

export const device: Device = {
  info() {
    const area = safeArea()
    return {
      platform: 'web',
      osName: osName(),
      brand: /huawei/i.test(navigator.userAgent) ? 'huawei' : '',
      theme: systemTheme(),
      screenWidth: window.screen.width,
      screenHeight: window.screen.height,
      windowWidth: window.innerWidth,
      windowHeight: window.innerHeight,
      statusBarHeight: area.top,
      safeArea: area,
    }
  },
  setStyle(style) {
    chosen = style
    paint()
  },
  // Listeners hear the system's theme, even while setStyle holds the page to another.
  onTheme: (listener) => dark.addEventListener('change', () => listener(systemTheme())),
  // The browser asks for each permission itself, at the moment of use.
  allowed: () => Promise.resolve(true),
  async openSettings() {
    await messages.ask({
      title: '提示',
      content: '请点击浏览器地址栏左侧的图标，在网站权限中允许访问后重试',
      showCancel: false,
    })
  },
  vibrate: () => (navigator.vibrate?.(15) ? Promise.resolve() : unavailable('vibration')),
  async call(number) {
    window.location.href = 'tel:' + encodeURIComponent(number)
  },
  async openOutside(address) {
    // Anything but http and https is turned down before a window opens, so "tel:123" rejects.
    if (!/^https?:/i.test(address)) return unavailable('this kind of address')
    window.open(address, '_blank', 'noopener')
  },
  async copy(text) {
    // Undefined without a clipboard and false after a refusal: both go on to the text field below.
    const isCopied = await navigator.clipboard?.writeText(text).then(
      () => true,
      () => false,
    )
    if (isCopied) return
    // Plain http has no clipboard of its own; the old command still copies a selection.
    const field = document.createElement('textarea')
    field.value = text
    // Transparent rather than not displayed, as only a rendered field can hold the selection that
    // the copy command takes.
    field.style.cssText = 'position:fixed;opacity:0'
    document.body.append(field)
    field.select()
    const isDone = document.execCommand?.('copy')
    field.remove()
    if (!isDone) return unavailable('the clipboard')
  },
  paste: () => navigator.clipboard?.readText() ?? unavailable('the clipboard'),
  onKeyboard(listener) {
    const view = window.visualViewport
    if (!view) return () => {}
    // Taken when listening begins, so it serves as the full height only if the keyboard is down at
    // that moment.
    const full = window.innerHeight
    let last = 0
    const measure = () => {
      // Android shrinks the window, an iPhone covers it: either way this much is missing.
      const height = Math.round(Math.max(full, window.innerHeight) - view.height * view.scale)
      // With 800 in full and 500 in view the keyboard is 300 high. A pinch to double size shows
      // 400 at scale 2, which still makes 800 and so no keyboard. Up to 120 counts as none, such
      // as a browser bar sliding in.
      const now = height > 120 ? height : 0
      if (now !== last) listener({ height: (last = now) })
    }
    view.addEventListener('resize', measure)
    return () => view.removeEventListener('resize', measure)
  },
}
