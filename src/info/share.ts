import { ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { device_platform } from '../kernel/identity'
import { webservice } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { loadHere } from '../nav/modal'

/** Hands the page now shown to the device's sharing sheet, in the server's words. */
export async function apri_sharing() {
  const { sharing_url, sharing_titolo, GRUPPO } = state
  if (!sharing_url) return
  const fields = { url: sharing_url.replaceAll('&', 'ECMMRCL'), titolo: sharing_titolo }
  const answer = await loadHere(webservice('sharing.php', fields, { quiet: true }))
  if (!answer) return ialert(l.servizio_non_disponibile)
  // An icon comes before the text.
  const text = answer.split('[]').at(-1)
  await host()?.share?.({
    message: `${GRUPPO?.mess_sharing ?? ''} ${text}`.trim(),
    subject: GRUPPO?.nome_gruppo ?? '',
    url: device_platform() === 'Android' ? undefined : text,
  })
}
