/** What number fields make of a Chinese keyboard and of pasted amounts: "１２。５" is 12.5, "¥1,234.50" is 1234.50. */
export const plainFigures = (text: string): string =>
  text
    .normalize('NFKC')
    .replace(/。/g, '.')
    .replace(/[¥\s]/g, '')
    .replace(/,(?=\d{3}(?!\d))/g, '')

/** Whether the text of a number field had to be put in plain figures. */
function tidy(field: EventTarget | null): field is HTMLInputElement {
  if (!(field instanceof HTMLInputElement) || field.inputMode !== 'decimal') return false
  const plain = plainFigures(field.value)
  if (plain === field.value) return false
  field.value = plain
  return true
}

/** Before any page reads them: a phone's number pad knows plain figures only, other keyboards and the clipboard all. */
export function keepFiguresPlain(): void {
  document.addEventListener('input', (event) => (event as InputEvent).isComposing || tidy(event.target), true)
  const composed = ({ target }: Event) =>
    tidy(target) && target.dispatchEvent(new InputEvent('input', { bubbles: true }))
  document.addEventListener('compositionend', composed, true)
}
