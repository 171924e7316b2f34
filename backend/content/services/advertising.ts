/*
 * Serves the banners and acknowledges adRegister.php without keeping anything.
 */
import { legacy } from '../../service'

legacy('banner.php', 'anybody', (_, { cms }) => cms.banners)

legacy('adRegister.php', 'anybody', () => ({ message: 'ok' }))
