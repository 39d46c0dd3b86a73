import { formatDate } from '@/common/dates'
import type { Css, PainterNode } from '@/records/board'
import type { PrintData } from '@/records/print'
import { imageNode, textNode, viewNode } from './nodes'

export const told = (value: unknown): string => String(value ?? '')
export const dayOf = ({ ordersDetail }: PrintData, format = 'YYYY年MM月DD日'): string =>
  formatDate(ordersDetail.orders_date, format)

export const line = (text: string, css: Css = {}): PainterNode => textNode(text, { display: 'block', ...css })
export const lines = (css: Css, texts: string[]): PainterNode =>
  viewNode(
    css,
    texts.map((text) => line(text)),
  )

/** Long texts would run into what stands beside them. */
export const GAP = { paddingRight: '12px' }

/** Who gets the document, who speaks for him, and which document it is. */
export function partyBlock(data: PrintData, party: string, css: Css): PainterNode {
  const { bizInfo, ordersDetail } = data
  return viewNode({ display: 'flex', ...css }, [
    lines({ flex: 10, ...GAP }, [`${party}: ${told(bizInfo.name)}`, `地址: ${told(bizInfo.address)}`]),
    lines({ flex: 6, ...GAP }, [`联系人: ${told(bizInfo.contact)}`, `电话: ${told(bizInfo.telephone)}`]),
    lines({ flex: 8, textAlign: 'right' }, [`日期: ${dayOf(data)}`, `单号: ${told(ordersDetail.orders_no)}`]),
  ])
}

/** Who has made the document out, and room for two signatures. */
export function signatureRow(
  { company, ordersDetail }: PrintData,
  [maker, receiver]: readonly [string, string],
  css: Css = {},
  signature: Css = {},
): PainterNode {
  const height = 60
  const size = { width: '100px', height: `${height}px` }
  const place = { position: 'absolute', ...size, marginTop: '-10px', marginLeft: '120px', ...signature }
  // Signatures lie beside the text, and what follows begins below them.
  const isSigned = ordersDetail.create_signurl || ordersDetail.signature_url
  const minHeight = isSigned ? `${height + parseFloat(String(place.marginTop))}px` : undefined
  const signed = (text: string, src?: string) =>
    viewNode({ flex: 1, position: 'relative' }, [textNode(text), imageNode(src, place)])
  return viewNode({ display: 'flex', minHeight, marginTop: '12px', ...css }, [
    viewNode({ flex: 1, textAlign: 'left', ...GAP }, [textNode(`单位: ${told(company.name)}`)]),
    signed(maker, ordersDetail.create_signurl),
    signed(receiver, ordersDetail.signature_url),
  ])
}
