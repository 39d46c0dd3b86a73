/** Typefaces that only templates of a company's own name, each as one whole file: phones ask for it when they need it. */
export const FONT_FILES: Record<string, string> = {
  LingHaiLiShu: '@fontsource/ma-shan-zheng/files/ma-shan-zheng-chinese-simplified-400-normal.woff2',
}
