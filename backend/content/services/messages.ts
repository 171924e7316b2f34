import { legacy } from '../../server/registry'

legacy('chat_messaggi.php', () => ({
  message: 'ok',
  timestamp: Math.floor(Date.now() / 1000),
  chat: [],
  richieste: [],
}))
