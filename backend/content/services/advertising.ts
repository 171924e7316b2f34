import { legacy } from '../../server/registry'

legacy('banner.php', (_, { cms }) => cms.banners)

legacy('adRegister.php', () => ({ message: 'ok' }))
