import QRCode from 'qrcode'

/** A code to scan as a picture's address: one path of squares is drawn at once, and sharp at any size. */
export function drawCode(value: string): string {
  const { size, data } = QRCode.create(value, { errorCorrectionLevel: 'M' }).modules
  const side = size + 6
  const dark = Array.from(data, (on, place) => (on ? `M${place % size} ${Math.floor(place / size)}h1v1h-1z` : ''))
  // Whoever draws it on a canvas asks how large it is.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${side * 8}" height="${side * 8}" viewBox="-3 -3 ${side} ${side}" shape-rendering="crispEdges"><path fill="#fff" d="M-3-3h${side}v${side}h-${side}z"/><path d="${dark.join('')}"/></svg>`
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
}
