import { legacy } from '../registry'

/** Lets the shop send its notifications to this device first. */
legacy('imposta_test_device.php', ({ pid }, { shop }) => (pid === shop.pid ? 'ok' : 'ko'))

legacy('chat_messaggi.php', () => ({
  message: 'ok',
  timestamp: Math.floor(Date.now() / 1000),
  chat: [],
  richieste: [],
}))
