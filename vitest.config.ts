import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

/** The tests that run in a browser. */
const BROWSER = ['tests/*.test.ts', 'host/chromium/*.test.ts']

export default defineConfig({
  oxc: { jsx: { runtime: 'automatic', importSource: 'vue' } },
  resolve: { alias: { app: fileURLToPath(new URL('src/app.ts', import.meta.url)) } },
  test: {
    silent: 'passed-only',
    // A flow of ten seconds takes some minutes where many others run beside it.
    testTimeout: 180_000,
    hookTimeout: 60_000,
    // A browser window keeps a core busy, and the app's own time limits run out where there are many more.
    maxWorkers: '50%',
    maxConcurrency: 2,
    projects: [
      {
        extends: true,
        test: {
          name: 'units',
          include: ['{src,shell,backend,tools,host}/**/*.test.{ts,tsx}'],
          exclude: BROWSER,
          setupFiles: 'tests/clock.ts',
        },
      },
      { extends: true, test: { name: 'browser', include: BROWSER, isolate: false, setupFiles: 'tests/setup.ts' } },
    ],
  },
})
