import { type Browser, chromium } from 'playwright-core'
import { test as base } from 'vitest'
import { hiddenBrowser } from '../tools/browser.mjs'
import { setClock } from './clock'

/** One browser for all the test files of a worker. */
export const browserTest = base.extend<{ browser: Browser }>({
  browser: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from it
    async ({}, use) => {
      const browser = await chromium.launch(hiddenBrowser())
      const open = browser.newContext.bind(browser)
      browser.newContext = async options => {
        const context = await open(options)
        await setClock(context)
        return context
      }
      await use(browser)
      await browser.close()
    },
    { scope: 'worker' },
  ],
})
