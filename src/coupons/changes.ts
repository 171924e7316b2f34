import { dati_cliente, dati_cliente_online } from '../customer/refresh'
import { browser } from '../kernel/browserFlow'
import { ialert, iconfirm } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { amount, flag, id, type Known, list, optional, record, text, words } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { currentPage, type Page } from '../nav/page'
import { apri, apri_remoto, success_text } from '../nav/pages'
import { defineChange } from '../once/change'
import type { Entry, Outcome } from '../once/once'
import type { Refusal } from '../once/request'
import { withAbout } from '../once/telling'
import { area2titolo } from '../shop/areas'
import { overlayHide } from '../widgets/sheet'
import { keepAsUsed, USE } from './kept'
import { type AnyCoupon, askForCoupon, type CouponDetail, readCouponDetail, readOwnCouponDetail } from './types'

export const readAnswer = record({
  /** "ok", or the word for why not. */
  message: text,
  message_alert: text,
  /** What she has now, by its id. */
  coupon: text,
  /** Of the payment page. */
  url: text,
})
type Answer = Known<typeof readAnswer>
type Got = { coupon?: string }

/** Why she cannot have a coupon, or not use it. */
function whyNot({ message, message_alert }: Answer) {
  const { GRUPPO } = state
  if (message === 'no_qnt') return l.coupon_esaurito
  if (message === 'non_usabile') return l.coupon_err3
  if (message === 'no_sesso_f') return GRUPPO?.mess_coupon_solo_donne || l.coupon_err3
  if (message.includes('no_sesso')) return GRUPPO?.mess_coupon_solo_uomini || l.coupon_err3
  return message_alert || l.servizio_non_disponibile
}

function outcomeOf(answer: Answer): Outcome<Got, Refusal> {
  const { message, coupon } = answer
  if (!message) return undefined
  return message === 'ok' ? { yes: { coupon } } : { no: { text: whyNot(answer) } }
}

const title = () => capitalize(l.coupon)

/** `open` is where the message on this page leads to. */
type Asked = { page: Page; codice?: string; open?(id?: string): unknown }

/** Tells it in place of the page on which she has asked for it. Wherever else she is by now, she stays there if she likes. */
async function tell(
  text: string,
  asked: Asked | undefined,
  { coupon }: Got,
  open: (id?: string) => unknown,
  entry: Entry,
) {
  if (asked && currentPage() === asked.page) {
    await overlayHide()
    return success_text(text, { onContinue: () => (asked.open ?? open)(coupon) })
  }
  const { answer, dismissed } = await iconfirm(withAbout(text, entry), { title: title(), buttons: ['OK', l.dettaglio] })
  if (answer === 3 && !dismissed) void open(coupon)
}

const OWN = 'coupon_new_assegnati_redirect.html'

/** Opens a coupon of hers, or all of them. `from` tells its page where she comes from. */
export const openOwn = (id?: string, from = '') =>
  id
    ? apri(`coupon_new_assegnati_dettaglio.html?id=${encodeURIComponent(id)}${from}`, l.dettaglio)
    : apri(OWN, area2titolo(OWN))

/** The same for those of other shops, which she has used. */
export const openElsewhere = (id?: string) =>
  id
    ? apri_remoto(`coupon_globali_usati_dettaglio.html?id=${encodeURIComponent(id)}`, l.dettaglio)
    : apri_remoto('coupon_globali.html?pag=1', area2titolo('coupon_globali_redirect.html'))

/** Whether she has what a service offers. */
async function has(service: string, id: unknown) {
  const offer = await askForCoupon(service, { tipo: 'coupon', coupon: String(id) }, readCouponDetail)
  return offer?.stato === 'ottenuto'
}

const PAYMENT_WINDOW =
  'location=no,enableViewportScale=yes,closebuttoncaption=Chiudi,toolbar=no,width=450px,height=500px,top=100px,left=300px'

/** How she comes to a coupon, and who gives it to her. */
const SERVICES = {
  free: 'coupon_new_ottieni.php',
  online: 'coupon_new_ottieni_paypal.php',
  credit: 'coupon_acquista_prepagato.php',
}
export type Way = keyof typeof SERVICES

type Wanted = Asked & {
  coupon: CouponDetail
  way: Way
  /** Whether the payment page may open now. */
  mayPay?(): Promise<boolean>
  /** What is said when nothing has come to the server. */
  failure?: string
}

async function payOnline(url: string, asked: Wanted): Promise<Outcome<Got, Refusal>> {
  if (!url) return { no: { isLost: true } }
  // Whoever closes the page without a payment knows that there is none.
  asked.failure = ''
  if (asked.mayPay && !(await asked.mayPay())) return undefined
  const end = await browser(url, { options: PAYMENT_WINDOW, result: 'query' }).catch(() => undefined)
  return end?.coupon ? { yes: { coupon: end.coupon } } : undefined
}

/** Gets what the shop offers, for nothing or for money. */
export const getCoupon = defineChange<Wanted, Got>({
  kind: 'coupons.get',
  title,
  service: ({ way }) => SERVICES[way],
  fields: ({ coupon: { uuid, prezzo, prezzo2 = prezzo }, codice, way }) => ({
    couponUuid: uuid,
    codice,
    // Nobody pays a price that she has not seen.
    prezzo: way === 'free' ? undefined : prezzo2,
  }),
  same: ({ coupon }) => [coupon.id],
  read(answer) {
    const given = readAnswer(answer)
    return given.message === 'ok' && !given.coupon ? undefined : outcomeOf(given)
  },
  leadOn(answer, asked) {
    const { message, coupon, url } = readAnswer(answer)
    return asked.way === 'online' && message === 'ok' && !coupon ? payOnline(url, asked) : undefined
  },
  mark: ({ coupon, way }) => [coupon.id, way],
  async look({ mark }) {
    const [id, way] = mark as [string, Way]
    if (await has('coupon_new.php', id)) return { yes: {} }
    return way === 'online' ? { no: { isLost: true } } : undefined
  },
  show: (answer, asked, entry) =>
    tell(state.GRUPPO?.mess_coupon_ottenuto || l.coupon_yours, asked, answer, openOwn, entry),
  about: ({ coupon }) => coupon.nome,
  lost: ({ failure = l.coupon_err4 }) => ialert(failure),
  after: () => dati_cliente_online(),
  isSafe: true,
})

type Used = Asked & { coupon: Pick<AnyCoupon, 'id' | 'nome'> }

const usedText = () => state.GRUPPO?.mess_coupon_usato || capitalize(l.coupon_used)

const using = {
  title,
  fields: ({ coupon, codice }: Used) => ({ coupon: coupon.id, codice }),
  same: ({ coupon }: Used) => [coupon.id],
  about: ({ coupon }: Used) => coupon.nome,
  read: (answer: unknown) => outcomeOf(readAnswer(answer)),
  mark: ({ coupon }: Used) => coupon.id,
  lost: () => ialert(l.coupon_err2),
  isSafe: true,
}

/** Uses a coupon of hers at the till. */
export const useCoupon = defineChange<Used, Got>({
  ...using,
  kind: USE,
  service: 'coupon_new_usa.php',
  async look({ mark }) {
    const asked = { tipo: 'coupon_assegnato', coupon: String(mark) }
    const coupon = await askForCoupon('coupon_new.php', asked, readOwnCouponDetail)
    return coupon?.bruciato ? { yes: {} } : undefined
  },
  async show(_, asked, entry) {
    const coupon = String(entry.mark)
    await keepAsUsed(coupon)
    return tell(usedText(), asked, { coupon }, openOwn, entry)
  },
})

/** Uses an offer of another shop: she gets the code to show there. */
export const useElsewhere = defineChange<Used, Got>({
  ...using,
  kind: 'coupons.elsewhere',
  service: 'coupon_globali_usa.php',
  look: async ({ mark }) => ((await has('coupon_globali.php', mark)) ? { yes: {} } : undefined),
  show: (answer, asked, entry) => tell(usedText(), asked, answer, openElsewhere, entry),
})

export const readBurnt = record({ data: optional(record({ esito: flag })), message: text })

/** Takes a code on paper, for credit or for a coupon. */
export const burnCode = defineChange<{ service: string; codice: string }>({
  kind: 'coupons.paper',
  title,
  service: ({ service }) => service,
  fields: ({ codice }) => ({ codice }),
  same: ({ service, codice }) => [service, codice],
  read(answer) {
    const { data, message } = readBurnt(answer)
    if (!data && !message) return undefined
    return data?.esito ? { yes: message } : { no: { text: message } }
  },
  page: () => ({ url: 'transazioni.html', title: l.movimenti }),
  after: () => dati_cliente(),
  isSafe: true,
})

/** `take` hears what the code has brought, and closes the view. */
type Code<R> = { code: string; take?(result: R): unknown }

export const readAvailableCoupon = record({ id, coupon: record({ nome: words }), creditoCaricato: amount })
export type AvailableCoupon = Known<typeof readAvailableCoupon>
export const readRedeemed = record({
  // Only an answer that lists them has taken the code.
  data: record({ availableCoupons: value => (value === undefined ? undefined : list(readAvailableCoupon)(value)) }),
})

/** Gives the coupons that she can use now. */
export const redeemCode = defineChange<Code<AvailableCoupon[]>, AvailableCoupon[]>({
  kind: 'coupons.code',
  title,
  service: 'POST out/coupons/redeem',
  fields: ({ code }) => ({ code }),
  read(answer) {
    const { availableCoupons } = readRedeemed(answer).data
    return availableCoupons && { yes: availableCoupons }
  },
  show: (coupons, asked) => (asked ? asked.take?.(coupons) : ialert(l.coupon_yours, { title: title() })),
  isSafe: true,
})

export const readThanks = record({ data: record({ message: text }) })
type Thanks = { message: string }

/** Tells which friend has brought her. */
export const thankFriend = defineChange<Code<Thanks>, Thanks>({
  kind: 'coupons.friend',
  title: () => l.bring_a_friend,
  service: 'POST out/customer/bring-a-friend/referral',
  fields: ({ code }) => ({ referralCode: code }),
  read(answer) {
    const { data } = readThanks(answer)
    return data.message ? { yes: data } : undefined
  },
  show: (thanks, asked) => (asked ? asked.take?.(thanks) : ialert(thanks.message, { title: l.bring_a_friend })),
  after: () => dati_cliente(),
  isSafe: true,
})
