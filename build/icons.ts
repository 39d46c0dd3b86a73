/*
 * Turns one icon set into two things: a picture file of symbols for the app and style rules for
 * the control kit. Both take their names from icons.json and fetch drawings through the same
 * lookup, which throws on a missing icon. The plugin hands the app the file's address: a build
 * emits the file as an asset, while the development server draws it at each request.
 */
import { createRequire } from 'node:module'
import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

const require = createRequire(import.meta.url)
const NAMES = new URL('../src/look/icons.json', import.meta.url)

interface IconSet {
  icons: Record<string, { body: string }>
}

/** Drawing of one icon; the name in the set begins with "ph:". */
function body(set: IconSet, name: string, style = ''): string {
  // slice(3) drops "ph:", so "ph:minus" with "-fill" looks up "minus-fill".
  const icon = set.icons[name.slice(3) + style]
  if (!icon) throw new Error(`the icon set has no ${name}${style}`)
  return icon.body
}

/** Only the icons that icons.json names, in their three styles, as one picture file. */
export function drawSprite(): string {
  const set: IconSet = require('@iconify-json/ph/icons.json')
  const names: Record<string, string> = JSON.parse(readFileSync(NAMES, 'utf8'))
  const symbols = Object.entries(names).flatMap(([name, source]) =>
    ['', '-fill', '-duotone'].map(
      (style) => `<symbol id="${name}${style}" viewBox="0 0 256 256">${body(set, source, style)}</symbol>`,
    ),
  )
  return `<svg xmlns="http://www.w3.org/2000/svg">${symbols.join('')}</svg>`
}

/** The address of the icon file, as the module "virtual:icons". */
export function icons(): Plugin {
  // The leading zero byte is Rollup's convention for virtual modules: it keeps other plugins from
  // treating the id as a file.
  const id = '\0virtual:icons'
  let building = false
  return {
    name: 'icons',
    // load depends on this flag; Vite settles the configuration before it loads modules.
    configResolved: ({ command }) => void (building = command === 'build'),
    resolveId: (source) => (source === 'virtual:icons' ? id : undefined),
    load(source) {
      if (source !== id) return
      // The fixed address that the middleware below answers.
      if (!building) return 'export default "/icons.svg"'
      // Rollup replaces the ROLLUP_FILE_URL_ reference with the file's final address, which is not
      // known yet here.
      const file = this.emitFile({ type: 'asset', name: 'icons.svg', source: drawSprite() })
      return `export default import.meta.ROLLUP_FILE_URL_${file}`
    },
    // Drawn anew each time, so a change to icons.json shows after a reload.
    configureServer({ middlewares }) {
      middlewares.use(
        '/icons.svg',
        (_, reply) => void reply.setHeader('content-type', 'image/svg+xml').end(drawSprite()),
      )
    },
  }
}

/** The control kit's own icons come from a font written into its styles; ours take their place. */
const KIT_ICONS: Record<string, string> = {
  arrow: 'next',
  'arrow-left': 'back',
  'arrow-double-left': 'first',
  'arrow-double-right': 'last',
  'arrow-down': 'down',
  'arrow-up': 'up',
  success: 'check',
  clear: 'clear-fill',
  cross: 'close',
  search: 'search',
  plus: 'add',
  minus: 'minus',
  photograph: 'camera',
  'photo-fail': 'picture',
  photo: 'picture',
  delete: 'delete',
  'delete-o': 'delete',
  'volume-o': 'notice',
  'warning-o': 'warning',
  star: 'star-fill',
  'star-o': 'star',
}

/**
 * Adds three names that the sprite does not carry, as only the kit needs them.
 */
export function kitIconStyles(): string {
  const set: IconSet = require('@iconify-json/ph/icons.json')
  const names: Record<string, string> = {
    ...JSON.parse(readFileSync(NAMES, 'utf8')),
    minus: 'ph:minus',
    first: 'ph:caret-double-left',
    last: 'ph:caret-double-right',
  }
  const rules = Object.entries(KIT_ICONS).map(([kit, own]) => {
    // Splits off the style: "clear-fill" gives "clear" and "-fill", while "next" has no style and
    // body() falls back to the plain drawing.
    const [, name, style] = /^(.*?)(-fill)?$/.exec(own)!
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 256 256">${body(set, names[name!]!, style)}</svg>`
    // Encoding keeps quotes, "#" and angle brackets of the drawing from breaking the url("…").
    return `.van-icon-${kit}::before{--icon:url("data:image/svg+xml,${encodeURIComponent(svg)}")}`
  })
  // The drawing is a mask over the text colour, so icons follow the colour and size of their text.
  // A kit icon needs its entry in KIT_ICONS to get a shape.
  return (
    '.van-icon::before{display:block;width:1em;height:1em;background:currentColor;-webkit-mask:var(--icon) center/contain no-repeat;mask:var(--icon) center/contain no-repeat;content:""}' +
    rules.join('')
  )
}
