/*
 * Lets the shop write a push notification, send it, and play the phones whose app is closed. The
 * page draws its form from the same fields that it has just received, so what was typed survives
 * sending. Notices that wait on a phone are listed with a button each; a tap takes the notice out
 * of that phone's waiting list and hands it to the app in its address.
 */
import { escaped, keyField, pageOf } from '../../common/markup'
import { legacy } from '../../service'
import { accounts } from '../accounts'
import { type Phone, phones, push } from '../phones'

type Fields = Partial<Record<string, string>>

/** What the shop may send tonight. */
const EXAMPLES: Record<string, Fields> = {
  'Un nuovo coupon': {
    titolo: 'C’è un regalo per te',
    testo: 'Un dolce a scelta, offerto da noi: <b>vale fino a domenica</b>.',
    azione: 'coupon_new_redirect.html?id=1',
    azione_descrizione: 'Coupon',
  },
  'Il piatto di stasera': {
    titolo: 'Stasera da Tarvello',
    testo: 'Il piatto del giorno è quasi pronto, e come sempre finisce presto. Te ne teniamo uno?',
    tipo: 'generico',
    azione: 'oggi.html',
    azione_descrizione: 'Piatto del giorno',
    apriRemoto: '1',
  },
}

/**
 * The keys serve twice, as names of the checkboxes and as names in the additionalData of the
 * notice; the texts are only labels.
 */
const FLAGS = {
  apriRemoto: 'La pagina è tra quelle del nostro server',
  showMessage: 'Prima di aprirla mostra il testo',
  hideForeground: 'Il testo è solo per chi non sta usando l’app',
  refreshCart: 'Il carrello è cambiato',
  test: 'È una prova, solo per i dispositivi di prova',
}

/**
 * Picks its own value out of all the fields by name; one that is missing shows as an empty input.
 */
const field = (name: string, label: string, { [name]: value = '' }: Fields) =>
  `<p><label>${label}<input name="${name}" value="${escaped(value)}"></label>`

/**
 * With nothing chosen, the choice whose value is empty is selected.
 */
const options = (choices: [value: string, name: string][], chosen = '') =>
  choices
    .map(([value, name]) => `<option value="${value}"${value === chosen ? ' selected' : ''}>${escaped(name)}</option>`)
    .join('')

/** What the phones of closed apps have in their lists of notifications. */
const listOf = ({ waiting, token }: Phone, key: string) =>
  waiting
    .map(
      (
        { notice: { title, message } },
        i,
      ) => `<article><h2>${escaped(title)}</h2><p>${escaped(message.replace(/<[^>]*>/g, ''))}
<form method="post" action="push_tocca.php">${keyField(key)}<input type="hidden" name="push_token" value="${token}">
<p><button name="posto" value="${i}">Tocca</button></form></article>`,
    )
    .reverse()

legacy('push.php', 'shop', (given, to, _who, { method }) => {
  // An example replaces all the given fields. The form does not send esempio back, so an example
  // that has been edited goes out as edited.
  const fields = EXAMPLES[given.esempio ?? ''] ?? given
  const { a, titolo = '', testo = '', tipo, azione, azione_descrizione } = fields
  let result = ''
  if (method === 'POST' && testo) {
    // Browsers leave out boxes that are not ticked, so only ticked flags get into additionalData,
    // each as true: with test alone ticked it holds test: true and no other flag.
    const flags = Object.keys(FLAGS).filter(name => fields[name])
    const additionalData = { tipo, azione, azione_descrizione, ...Object.fromEntries(flags.map(name => [name, true])) }
    const { length } = push(to, { to: a, title: titolo, message: testo, additionalData })
    // Indexed by the number of phones reached: 0 and 1 have sentences of their own, and 3 falls
    // through to 'Inviata a 3 dispositivi.'
    const reached = ['Nessun dispositivo può riceverla.', 'Inviata a un dispositivo.']
    result = `<p role="status"><b>${reached[length] ?? `Inviata a ${length} dispositivi.`}</b>`
  }
  // Any stato, such as a deleted account or a registration not yet confirmed, keeps a customer out
  // of the choices.
  const customers = accounts(to).filter(({ email, stato }) => email && !stato)
  const names = customers.map(({ id, nome, cognome }): [string, string] => [String(id), `${nome} ${cognome}`])
  const examples = Object.keys(EXAMPLES).map(
    name => `<a href="?${new URLSearchParams({ chiave: to.key, esempio: name })}">${name}</a>`,
  )
  const flags = Object.entries(FLAGS).map(
    ([name, label]) =>
      `<p><label><input type="checkbox" name="${name}" value="1"${fields[name] ? ' checked' : ''}>${label}</label>`,
  )
  // Phones that have a line are left out, since the section is about closed apps.
  const lists = phones(to)
    .filter(({ line }) => !line)
    .flatMap(phone => listOf(phone, to.key))
  return pageOf(
    'Notifiche push',
    `${result}<p>Esempi: ${examples.join(' · ')}
<form method="post" action="push.php">${keyField(to.key)}
<p><label>A chi<select name="a">${options([['', 'A tutti'], ...names], a)}</select></label>
<p><label>Che cosa<select name="tipo">${options(
      [
        ['', 'Una notizia, che resta tra le notifiche'],
        ['generico', 'Un invito ad aprire una pagina'],
      ],
      tipo,
    )}</select></label>
${field('titolo', 'Titolo', fields)}
<p><label>Testo<textarea name="testo" rows="3" required>${escaped(testo)}</textarea></label>
${field('azione', 'Pagina da aprire', fields)}${field('azione_descrizione', 'Il suo titolo', fields)}
${flags.join('')}<p><button>Invia</button></form>
<h1>Sul telefono, ad app chiusa</h1>${lists.join('') || '<p>Nessuna notifica in attesa.'}`,
  )
})

/** A tap on a notification starts the app with it. */
legacy('push_tocca.php', 'shop', ({ push_token, posto }, to) => {
  const phone = phones(to).find(({ token }) => token === push_token)
  const page = `push.php?chiave=${to.key}`
  // Here posto is the place in waiting itself: listOf numbers the notices before it reverses them
  // for display. splice also removes the notice, and an unknown phone or a place past the end
  // leaves tapped undefined.
  const [tapped] = phone?.waiting.splice(Number(posto), 1) ?? []
  if (!phone || !tapped) return pageOf('Questa notifica non c’è più', `<p><a href="${page}">Torna alle notifiche</a>`)
  const address = `${phone.app}?push=${encodeURIComponent(JSON.stringify(tapped.notice))}`
  // If startApp takes the address, the browser goes back to the page; if it is absent or declines,
  // the browser opens the app itself.
  const next = to.startApp?.(address) ? page : address
  return `<!doctype html><meta http-equiv="refresh" content="0;url=${escaped(next)}">`
})
