import sprite from 'virtual:icons'

/** Plain for actions, filled for the selected tab, duotone for tiles. */
export type IconStyle = '' | 'fill' | 'duotone'

export const iconAddress = (name: string, style: IconStyle = ''): string => `${sprite}#${name}${style && '-' + style}`
