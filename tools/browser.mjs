import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'msedge']
const PLACES = ['/Applications/Google Chrome.app/Contents/MacOS/Google Chrome']

/** The browser named in CHROMIUM, else the first of the family on the PATH. */
export function findBrowser(names = NAMES) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const candidates = process.env.CHROMIUM
    ? [process.env.CHROMIUM]
    : [...folders.flatMap(folder => names.map(name => join(folder, name))), ...PLACES]
  return candidates.find(path => {
    try {
      accessSync(path, constants.X_OK)
      return true
    } catch {
      return false
    }
  })
}

/**
 * For browsers without a window. The one that was built for it needs half the time; in the others, the suggestions below
 * the address bar are pages of their own, and cost as much as ours.
 */
export const hiddenBrowser = () => ({
  executablePath: findBrowser(['chromium-headless-shell']) ?? findBrowser(),
  args: ['--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup'],
})
