/*
 * Answers with an empty chat and the current time in seconds.
 */
import { legacy } from '../../service'

legacy('chat_messaggi.php', 'anybody', () => ({
  message: 'ok',
  timestamp: Math.floor(Date.now() / 1000),
  chat: [],
  richieste: [],
}))
