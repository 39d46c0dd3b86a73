import { entryOf } from '@/common/entryOf'

export interface Font {
  /** The size byte of ESC/POS. */
  value: number
  /** How many times as wide and as high as normal text. */
  x: number
  y: number
  /** In pages for the makers' clouds, in px; nothing for the usual size. */
  ymPx: number | ''
  /** Of one line, in dots. */
  height: number
}

const font = (x: number, y: number, ymPx: number | '' = ''): Font => ({
  value: 16 * (x - 1) + (y - 1),
  x,
  y,
  ymPx,
  height: 24 * y,
})

export const PRINT_FONT_SIZES: Record<string, Font> = {
  sd: font(1, 1),
  'sd-h-md': font(1, 2, 24),
  'sd-h-lg': font(1, 3, 32),
  'sd-h-big': font(1, 4, 48),
  'sd-w-md': font(2, 1, 24),
  'sd-w-lg': font(3, 1, 32),
  'sd-w-big': font(4, 1, 48),
  md: font(2, 2, 48),
  'md-h-lg': font(2, 3),
  'md-h-big': font(2, 4),
  'md-w-lg': font(3, 2),
  'md-w-big': font(4, 2),
  lg: font(3, 3),
  'lg-h-big': font(3, 4),
  'lg-w-big': font(4, 3),
  big: font(4, 4),
}

export const getFont = (size = 'sd'): Font => entryOf(PRINT_FONT_SIZES, size) ?? PRINT_FONT_SIZES.sd!
