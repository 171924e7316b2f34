/**
 * Translates the back end's own Italian sentences by matching a finished text against a table. The
 * Italian wording is the key, so text made elsewhere must agree with it to the letter. What stands
 * in place of `*` is cut out and put through the same lookup, which lets one sentence wrap
 * another. The first entry that fits wins, and a text that fits none comes back as it was.
 */
type Sentence = { it: string; en: string; de: string; fr: string; es: string }

/** What travellers at a kiosk come upon. `*` stands for the name of a dish, or another sentence. */
const SENTENCES: Sentence[] = [
  {
    it: '* I soldi tornano sulla carta.',
    en: '* The money goes back to your card.',
    de: '* Das Geld geht zurück auf deine Karte.',
    fr: '* L’argent revient sur ta carte.',
    es: '* El dinero vuelve a tu tarjeta.',
  },
  {
    it: 'Punti che raccogli con questo ordine: *',
    en: 'Points that you collect with this order: *',
    de: 'Punkte für diese Bestellung: *',
    fr: 'Points que tu gagnes avec cette commande : *',
    es: 'Puntos que ganas con este pedido: *',
  },
  {
    it: 'Questo ordine è già pagato.',
    en: 'This order has already been paid.',
    de: 'Diese Bestellung ist schon bezahlt.',
    fr: 'Cette commande est déjà payée.',
    es: 'Este pedido ya está pagado.',
  },
  {
    it: 'Questo ordine non c’è più.',
    en: 'This order is no longer there.',
    de: 'Diese Bestellung gibt es nicht mehr.',
    fr: 'Cette commande n’existe plus.',
    es: 'Este pedido ya no existe.',
  },
  {
    it: 'Non conosciamo questo codice. Controlla di averlo scritto bene.',
    en: 'We do not know this code. Check that you have written it right.',
    de: 'Wir kennen diesen Code nicht. Prüfe, ob er richtig geschrieben ist.',
    fr: 'Nous ne connaissons pas ce code. Vérifie qu’il est bien écrit.',
    es: 'No conocemos este código. Comprueba que esté bien escrito.',
  },
  {
    it: 'Questo codice è già stato usato.',
    en: 'This code has already been used.',
    de: 'Dieser Code wurde schon benutzt.',
    fr: 'Ce code a déjà été utilisé.',
    es: 'Este código ya se ha usado.',
  },
  {
    it: 'Questo coupon non si può più usare.',
    en: 'This coupon can no longer be used.',
    de: 'Dieser Coupon gilt nicht mehr.',
    fr: 'Ce coupon n’est plus valable.',
    es: 'Este cupón ya no se puede usar.',
  },
  {
    it: 'Questo coupon si usa solo in negozio.',
    en: 'This coupon is for the till.',
    de: 'Dieser Coupon gilt nur an der Kasse.',
    fr: 'Ce coupon s’utilise à la caisse.',
    es: 'Este cupón se usa en la caja.',
  },
  {
    it: '*: è appena finito.',
    en: '*: just sold out.',
    de: '*: gerade ausverkauft.',
    fr: '* : il n’y en a plus.',
    es: '*: se acaba de agotar.',
  },
]

/** A sentence of ours in the customer's language, as far as we have it. */
export function inLanguage(text: string, language: unknown): string {
  for (const sentence of SENTENCES) {
    // At most one `*` per sentence: further pieces of the split would be dropped. `after` is
    // undefined only when there is no `*`, and then the whole text has to be equal.
    const [before = '', after] = sentence.it.split('*')
    const isFound = after === undefined ? text === before : text.startsWith(before) && text.endsWith(after)
    // `language` can be anything. The own-property check keeps undefined or "constructor" from
    // counting as a language.
    const translated = Object.hasOwn(sentence, String(language)) && sentence[language as keyof Sentence]
    if (!isFound || !translated) continue
    // The end is counted from the full length because `after` can be empty, and slice(n, -0) would
    // give nothing.
    const inner = () => inLanguage(text.slice(before.length, text.length - (after?.length ?? 0)), language)
    return translated.replace('*', inner)
  }
  return text
}
