import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  oxc: { jsx: { runtime: 'automatic', importSource: 'vue' } },
  resolve: { alias: { app: fileURLToPath(new URL('src/app.ts', import.meta.url)) } },
  test: {
    include: ['{src,host,shell,backend,tests,tools}/**/*.test.{ts,tsx}'],
    silent: 'passed-only',
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // On a busy machine a change takes its time to reach the screen.
    expect: { poll: { timeout: 10_000 } },
    // Most tests hold a browser window: more at once than the machine has cores, and the app's own time limits run out.
    maxWorkers: 2,
    maxConcurrency: 3,
  },
})
