/** Typefaces that a company's own template may name beside those that phones know, each as one whole file. */
export const FONT_FILES: Record<string, string> = {
  MaShanZheng: '@fontsource/ma-shan-zheng/files/ma-shan-zheng-chinese-simplified-400-normal.woff2',
}
