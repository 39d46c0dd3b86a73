/*
 * Finds a runnable Chromium by trying the CHROMIUM variable first, then each PATH folder under
 * four names, and ends the process if none will do.
 */
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'chrome']

/** The browser on this machine, from CHROMIUM or the PATH. */
export function findChromium(): string {
  const places = (process.env.PATH ?? '').split(delimiter).flatMap((folder) => NAMES.map((name) => join(folder, name)))
  for (const place of [process.env.CHROMIUM, ...places]) {
    try {
      // Throws for an unset CHROMIUM as well, which simply moves the search on.
      accessSync(place!, constants.X_OK)
      return place!
    } catch {
      // not here
    }
  }
  console.error('没有找到 Chromium：请安装（Debian: apt-get install chromium），或用 CHROMIUM 指出它的位置。')
  process.exit(1)
}
