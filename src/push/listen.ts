import { host } from '../kernel/host'
import { on } from '../kernel/signals'

// One that was tapped while the app was closed has to be known before the first home page.
host()?.on('push', async push => (await import('./handler')).hear(push))

on('started', async () => {
  if (host()?.push) (await import('./service')).pushInit()
})

on('customerGone', () => host()?.push?.clear())
