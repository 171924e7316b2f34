import { vi } from 'vitest'

// Nothing is shared but the browser: each test has its own device, back end and window.
vi.setConfig({ sequence: { concurrent: true } })
