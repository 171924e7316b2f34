import { legacy } from '../registry'

legacy('adRegister.php', () => ({ message: 'ok' }))
