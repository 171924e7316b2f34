import { lumeninit_loaded } from 'app'

// The shell's loader starts the app itself. A main page opened by itself has none: the web version, a card of the wallet.
if (!window.shell) void Promise.resolve(window.host?.ready).then(lumeninit_loaded)
