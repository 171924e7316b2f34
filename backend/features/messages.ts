import { legacy } from '../registry'

legacy('numero_notifiche.php', () => ({ message: 'ok', numero: 0 }))

legacy('chat_messaggi.php', () => ({
  message: 'ok',
  timestamp: Math.floor(Date.now() / 1000),
  chat: [],
  richieste: [],
}))
