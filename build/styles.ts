import { parse, type AcceptedPlugin, type AtRule, type Root } from 'postcss'
import { kitIconStyles } from './icons.ts'

const isKit = (root: Root) => /node_modules[\\/]vant[\\/]/.test(root.source?.input.file ?? '')

/**
 * The control kit's styles come with the first page that needs them, later than our tokens. In a cascade layer
 * they lose all the same. Its icon font, 25 kB of text, makes way for our own icons.
 */
const kitLayer: AcceptedPlugin = {
  postcssPlugin: 'kit-layer',
  Once(root, { AtRule }) {
    if (!isKit(root)) return
    const isIcons = /vant[\\/]es[\\/]icon[\\/]/.test(root.source!.input.file!)
    if (isIcons) {
      root.walkAtRules('font-face', (rule) => void rule.remove())
      root.walkRules(/\.van-icon(-[\w-]+)?:before/, (rule) => void rule.remove())
      root.append(parse(kitIconStyles(), { from: root.source!.input.file }).nodes)
    }
    const nodes = root.nodes.filter((node) => !(node.type === 'atrule' && (node as AtRule).name === 'charset'))
    const layer = new AtRule({ name: 'layer', params: 'kit', nodes: [] })
    layer.append(nodes)
    root.removeAll()
    root.append(layer)
  },
}

/** `20rpx` is 20/750 of the screen's width. */
const layoutUnits: AcceptedPlugin = {
  postcssPlugin: 'layout-units',
  Declaration(declaration) {
    if (!declaration.value.includes('rpx')) return
    declaration.value = declaration.value.replace(/(-?[\d.]+)rpx\b/g, (_, length: string) =>
      length === '750' ? '100vw' : `calc(${length} * var(--ui-rpx))`,
    )
  },
}

export const stylePlugins = [kitLayer, layoutUnits]
