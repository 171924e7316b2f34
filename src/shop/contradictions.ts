/*
 * Holds a configuration against a list of pairs, each a text and whether it applies, and gives
 * back the texts that do. `askServer` in the configuration's module loads this only after a
 * changed answer has been saved, and `tellContradictions` then logs one entry for each text.
 */
import { DOMErrorHandler } from '../kernel/errorLog'
import { isOn } from '../kernel/texts'
import type { Gruppo } from '../kernel/types'
import { parseJson } from '../kernel/util'

/** What a shop cannot mean together. The app makes the best of it, and nobody who orders hears of it. */
export function contradictionsIn(gruppo: Gruppo): string[] {
  const { opzioni, negozi = [] } = gruppo
  // The shop is handed on because an answer that came too late for this start is not the one in
  // use.
  const is = (name: string) => isOn(name, false, gruppo)
  const anyOf = (...names: string[]) => names.some(is)
  const isDefault = opzioni.scelta_negozio === 'default'
  const entrances = ['login_email', 'login_card', 'registrazione', 'enableGoogleSignIn', 'enableAppleSignIn']
  // The order here is that of the messages. For the links, an empty option is passed over, and
  // `Object` turns a null into something without a length, which counts as unreadable instead of
  // throwing.
  const found: [text: string, isSo: boolean][] = [
    [
      'pagamento without a way to pay',
      is('pagamento') && !anyOf('pagamento_consegna', 'pagamento_paypal', 'pagamento_prepagata'),
    ],
    ['pagamento_paypal without id_paypal', is('pagamento_paypal') && !opzioni.id_paypal],
    [
      'consegna without consegna_corriere or consegna_ritiro',
      is('consegna') && !anyOf('consegna_corriere', 'consegna_ritiro'),
    ],
    [
      'scelta_negozio_default is none of the stores',
      isDefault && !negozi.some(({ id }) => id === String(opzioni.scelta_negozio_default)),
    ],
    ['useDynamicCustomerForm without customerForm', is('useDynamicCustomerForm') && !opzioni.customerForm],
    [
      'login_obbligatorio without a way to sign in',
      is('login_obbligatorio') && !entrances.some(name => isOn(name, true, gruppo)),
    ],
    ...['collegamenti_home', 'collegamenti_home_loggato', 'collegamenti_centrali'].map((name): [string, boolean] => [
      `${name} cannot be read`,
      !!opzioni[name] && !Object(parseJson(String(opzioni[name]))).length,
    ]),
  ]
  return found.filter(([, isSo]) => isSo).map(([text]) => text)
}

/** Into the log that the shop's server gets at the next start. */
export function tellContradictions(gruppo: Gruppo) {
  for (const text of contradictionsIn(gruppo)) DOMErrorHandler(text, 'dati_gruppo.php')
}
