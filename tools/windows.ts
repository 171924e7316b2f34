import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const IPHONE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.0 Mobile/15E148 Safari/604.1'

/** Whether a window can be shown to somebody. */
export const hasScreen = () =>
  !process.env.CI && !!(process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

/**
 * Two phone-sized windows: the installed app on its device, and the shop's web version. Gives the ways to open the app
 * again, and to close them.
 */
export function openWindows(browser: string, app: string, web: string) {
  const profile = mkdtempSync(join(tmpdir(), 'lumenpass-browser-'))
  const open = (url: string, name: string, ...more: string[]) =>
    spawn(
      browser,
      [`--app=${url}`, '--window-size=390,844', `--user-data-dir=${join(profile, name)}`, '--no-first-run', ...more],
      { stdio: 'ignore' },
    ).on('error', () => {})
  const openApp = (address: string) => open(address, 'app', '--window-position=80,40')
  const windows = [openApp(app), open(web, 'web', '--window-position=520,40', `--user-agent=${IPHONE}`)]
  return {
    openApp: (address: string) => void windows.push(openApp(address)),
    async close() {
      await Promise.all(windows.map(one => one.exitCode ?? one.signalCode ?? (one.kill() && once(one, 'exit'))))
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}
