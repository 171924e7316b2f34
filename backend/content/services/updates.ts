import { legacy } from '../../service'

legacy('update_lumenpass_version_app.php', 'anybody', (_, { content }) => ({
  files: content.versions(),
  time: new Date().toISOString().slice(0, 19).replace('T', ' '),
}))

/** The day of the last update that installed apps must make. */
legacy('data_aggiornamento.php', 'anybody', () => ({ message: 'ok', data: '2027-01-01' }))

legacy('log.php', 'anybody', () => 'ok')
