/*
 * Opens the PDF that the shop's options name, or tells the customer that there is none. Where
 * `host()` holds, a dialog with a progress circle is put up before the wait for the document
 * begins; the dialog and `apri_pdf` get the same circle id.
 */
import type { FunctionalComponent } from 'vue'
import { ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { ProgressCircle } from '../kernel/progress'
import { l, option } from '../kernel/texts'
import { dialog } from '../nav/wait'
import { apri_pdf } from './pdf'

/** A document is on its way. */
export const Downloading: FunctionalComponent<{ circle: string }> = ({ circle }) => (
  <>
    <h2>{l.caricamento_in_corso}</h2>
    <div class="download-circle">
      <span class="preloader" />
      <ProgressCircle id={circle} />
    </div>
  </>
)

const CIRCLE = 'download_volantino'

/** Opens the shop's flyer. */
export async function scarica_volantino(): Promise<void> {
  const pdf = option('pdf')
  if (!pdf) return ialert('Risorsa non disponibile..')
  if (host()) dialog(() => <Downloading circle={CIRCLE} />)
  await apri_pdf(pdf, { circle: CIRCLE })
}
