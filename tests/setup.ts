import { vi } from 'vitest'

// Nothing is shared but the browser: each test has its own device, back end and window. The configuration file can say so
// for all projects only, and the unit tests share their modules.
const sequence = { concurrent: true, hooks: 'stack' } as const
vi.setConfig({ sequence })
