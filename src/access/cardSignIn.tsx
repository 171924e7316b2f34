import type { VNodeChild } from 'vue'
import { leggi_barcode } from '../kernel/device'
import { ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { apri } from '../nav/pages'
import { Form, TextField } from '../widgets/form'
import { Pulsante } from '../widgets/pulsante'
import { login_card_barcode } from './signInForms'

/** What the shop says about its card, over whatever asks for it. */
export const CardIntro = ({ rule = true }: { rule?: boolean }) => {
  const text = state.GRUPPO?.mess_area_card
  return text ? (
    <div id="intestazione_catalogo">
      <Markup text={text} />
      {rule && <hr />}
    </div>
  ) : null
}

const SHOPS_WITH_LETTERS = ['443', '496']

/** The cards of some shops have letters in their numbers, and no QR code. */
export const hasLetterCards = () => SHOPS_WITH_LETTERS.includes(String(state.GRUPPO?.pid))

async function scan() {
  const scanned = await leggi_barcode()
  if (!scanned) await ialert(l.servizio_non_disponibile)
  else if (!scanned.cancelled) await login_card_barcode(scanned)
}

/** Signs in with the QR code of a card, where there is a scanner. */
export const ScanCard = ({ text }: { text: string }) =>
  host()?.scanner ? (
    <Pulsante class="secondario" azione={scan}>
      <i class="fa fa-qrcode" /> {text}
    </Pulsante>
  ) : null

type CardSignInProps = {
  view: { ncard: string; password: string }
  /** What the shop calls the number. */
  label: string
  send(): unknown
}

/** Signs in with a card: by its QR code, or by its number and a password. */
export function CardSignIn(props: CardSignInProps, { slots }: { slots: { default?(): VNodeChild } }) {
  const { view, label, send } = props
  const hasLetters = hasLetterCards()
  const askForHelp = () =>
    apri('password_dimenticata.html?recupera_tipo=card', 'Password', { requestObject: { card: view.ncard } })
  return (
    <>
      {!hasLetters && host()?.scanner && (
        <div class="sign-in">
          <ScanCard text={l.leggi_qrcode} />
          <p class="or-else">{l.oppure}</p>
        </div>
      )}
      <Form>
        <TextField
          view={view}
          name="ncard"
          label={label}
          kind={hasLetters ? 'text' : 'number'}
          autocomplete="username"
        />
        <TextField view={view} name="password" label="password" kind="password" />
        <Pulsante type="submit" azione={send}>
          LOGIN
        </Pulsante>
        <button type="button" class="link" onClick={askForHelp}>
          {l.serve_aiuto}
        </button>
        {slots.default?.()}
      </Form>
    </>
  )
}
