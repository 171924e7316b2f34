import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  oxc: { jsx: { runtime: 'automatic', importSource: 'vue' } },
  resolve: { alias: { app: fileURLToPath(new URL('src/app.ts', import.meta.url)) } },
  test: {
    include: ['{src,host,shell,backend,tests,tools}/**/*.test.{ts,tsx}'],
    testTimeout: 30_000,
    hookTimeout: 30_000,
  },
})
