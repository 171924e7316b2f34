import { openService } from '../kernel/browserFlow'
import { ialert } from '../kernel/dialogs'
import { Markup } from '../kernel/markup'
import { l } from '../kernel/texts'
import { CheckField } from '../widgets/form'

/** Leads to the shop's privacy notice. The text is markup. */
export const PrivacyLink = ({ text = l.info_read_privacy_policy }: { text?: string }) => (
  <button type="button" class="link" onClick={() => openService('informativa_privacy.php')}>
    <Markup tag="span" text={text} />
  </button>
)

/** Without the first consent nobody can register. */
export const askForPrivacy = () =>
  ialert('Accettare i termini e le condizioni riguardo il trattamento dei dati personali.')

export type Consents = { consenso_privacy: boolean; consenso_newsletter: boolean; consenso_trasferimento: boolean }

/**
 * The three consents of every registration. `newsletter` is for a shop that puts the second one in its own words, `given`
 * tells which ones the shop has already.
 */
export const ConsentFields = ({
  view,
  newsletter = l.consenso_newsletter,
  given,
}: {
  view: Consents
  newsletter?: string
  given?: Consents
}) => (
  <div class="consents">
    {!given?.consenso_privacy && (
      <CheckField view={view} name="consenso_privacy">
        <Markup tag="span" text={`* ${l.consenso_privacy} ${l.consenso_privacy2} `} />
        <PrivacyLink text={l.consenso_privacy3} />
      </CheckField>
    )}
    {!given?.consenso_newsletter && (
      <CheckField view={view} name="consenso_newsletter">
        <Markup tag="span" text={newsletter} />
      </CheckField>
    )}
    {!given?.consenso_trasferimento && (
      <CheckField view={view} name="consenso_trasferimento">
        <Markup tag="span" text={l.consenso_trasferimento} />
      </CheckField>
    )}
  </div>
)

/** As the services take them. */
export const consentValues = (view: Consents) => ({
  consenso_privacy: Number(view.consenso_privacy),
  consenso_newsletter: Number(view.consenso_newsletter),
  consenso_trasferimento: Number(view.consenso_trasferimento),
})
