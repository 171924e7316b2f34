/*
 * Draws the checkout over the app: all steps side by side, a breadcrumb above them, and a footer
 * with the total and the ways back and on. `Checkout` makes a `Shell`, whose constructor settles
 * the steps and clears leftover choices; once it is shown, the pages of the steps and the ways of
 * delivery are read together, and only then can the steps be used. After that `steps.now` governs
 * which step is active, what the footer offers and where focus goes. Closing ends the shell and
 * puts the steps back to the cart.
 */
import { defineComponent, nextTick, onBeforeUnmount, onMounted, watch } from 'vue'
import { dati_cliente_online } from '../customer/refresh'
import { ialert } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { host } from '../kernel/host'
import { webserviceAsync } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l, type TextKey } from '../kernel/texts'
import { showLayer } from '../nav/layer'
import { risultati_remoto } from '../nav/pages'
import { Area } from '../nav/places'
import { View } from '../nav/view'
import { readConfiguration } from '../shop/config'
import { Pulsante } from '../widgets/pulsante'
import { carrello_hide, cartReady } from './cart'
import { asksForTime, choices, euro, getCurrentCartStores, orderStore, PICKUP, readMethods, totalsOf } from './choices'
import { controllo_conclusione_ordine } from './sending'
import { beginSteps, endSteps, type Footer, goToStep, nextStep, type Step, stepBefore, steps } from './steps'
import { loadCourierArea } from './zones'
import './purchase.css'
import './summary.css'

/**
 * `slot` is both where the page is loaded and the id of the `Area` drawn for that step, so the two
 * have to agree.
 */
const PAGES: Record<Step, { page: string; slot: string; name: TextKey }> = {
  cart: { page: 'ordine_checkout_carrello.html', slot: 'uno', name: 'carrello' },
  delivery: { page: 'ordine_checkout_spedizione.html', slot: 'due', name: 'consegna' },
  payment: { page: 'ordine_checkout_pagamenti.html', slot: 'tre', name: 'pagamento' },
  summary: { page: 'ordine_checkout_riepilogo.html', slot: 'quattro', name: 'riepilogo' },
}

/**
 * The place of the step on screen, which is also how many steps lie before it: 0 in the cart. It
 * sets `--at` for the style sheet and tells the layer how many steps back there are.
 */
const stepsBack = () => steps.all.indexOf(steps.now)

/**
 * From the first step there is no way back but out of the checkout.
 */
function pulsante_indietro() {
  const before = stepBefore()
  return before ? goToStep(before) : carrello_hide()
}

/** What she has still to choose, or to choose anew. Her cart comes before all that. */
function missing() {
  if (steps.now === 'cart') return ''
  if (choices.delivery === PICKUP && !orderStore(state.CARRELLO))
    return getCurrentCartStores().length ? l.choose_pickup_store : l.no_pickup_point_available
  // A time is only demanded when there are times to choose from; with an empty list the customer
  // can go on without one.
  return asksForTime() && choices.times.length > 0 && !choices.time ? l.selforder_pick_timeslot : ''
}

/**
 * What is missing is said before anything moves. On the last step there is no next one, and the
 * same button sends the order. The result is returned so that the button can wait for it.
 */
function pulsante_continua() {
  const text = missing()
  if (text) return ialert(text)
  const next = nextStep()
  return next ? goToStep(next) : controllo_conclusione_ordine()
}

/** The shop may have changed its mind since the app was started. */
async function refreshOptions() {
  if (!host() && location.hostname === 'localhost') return
  const fields = { negozio: state.AREA_CLIENTI, pid: state.GRUPPO?.pid }
  const { responseJSON } = await webserviceAsync('dati_gruppo_opzioni.php', fields, { json: true })
  // Read after the wait, so that the options go to the group that is current by then.
  const { GRUPPO } = state
  // A server in trouble says something else.
  const areOptions = Object.keys(Object(responseJSON)).some(name => name in Object(GRUPPO?.opzioni))
  // The answer counts only if it shares at least one name with the options already held. An empty
  // answer or an error object with other names leaves them as they are.
  if (GRUPPO && areOptions) GRUPPO.opzioni = readConfiguration({ opzioni: responseJSON }).opzioni
}

async function readSteps() {
  // What fails has no word of the server to show.
  const pages = Promise.all(steps.all.map(step => risultati_remoto(PAGES[step].page, PAGES[step].slot)))
  // Only the pages have their error logged and exchanged for `lost`; a failure of the delivery
  // settings is passed on as it came.
  const coming = pages.catch(error => {
    console.error(error)
    throw { lost: true }
  })
  // A step can only be drawn whole when it knows all ways of delivery.
  const settings = webserviceAsync('get_delivery_settings.php', {}, { json: true })
  // Both run at the same time, and either failing makes the whole reading fail.
  const [{ responseJSON }] = await Promise.all([settings, coming])
  return readMethods(responseJSON).data
}

class Shell extends View {
  isReady = false

  constructor() {
    super()
    // Has to come first: the lines below ask `steps.all` which steps there are.
    beginSteps()
    state.CARRELLO.negozio = ''
    Object.assign(choices, { addition: '', news: undefined, isOutside: false })
    // `choices` outlives a checkout. What was once chosen in a step that is not there now could no
    // longer be changed by the customer, so it is cleared.
    if (!steps.all.includes('delivery')) Object.assign(choices, { delivery: '', method: undefined })
    if (!steps.all.includes('payment')) choices.payment = ''
  }

  override async onShown() {
    // The places of the steps have to stand.
    await nextTick()
    // The pages are loaded into the areas that `content` draws, hence the wait for the drawing
    // before this.
    const methods = await this.load(readSteps())
    // The method is found again by its alias and exchanged for the one just read, so that its
    // details are the present ones.
    const method = methods.find(({ alias }) => alias === choices.method?.alias)
    // The chosen method is no longer offered: the way of delivery goes with it, and she has to
    // choose anew. This must stand before the next line, which overwrites `choices.method`.
    if (choices.method && !method) choices.delivery = ''
    Object.assign(choices, { methods, method })
    // Takes away the preloader, makes the steps usable and brings in the footer.
    this.isReady = true
  }

  content() {
    return [
      !this.isReady && <div class="preloader" role="status" aria-label={l.caricamento_in_corso} />,
      <div class="steps" style={{ '--at': stepsBack() }} inert={!this.isReady}>
        {steps.all.map(step => (
          <section
            key={step}
            id={`step-${step}`}
            aria-label={capitalize(l[PAGES[step].name])}
            tabindex={-1}
            inert={step !== steps.now}
          >
            <Area id={PAGES[step].slot} />
          </section>
        ))}
      </div>,
    ]
  }
}

const Breadcrumb = () => (
  <ol class="breadcrumb">
    {steps.all.map(step => (
      <li aria-current={step === steps.now ? 'step' : undefined}>{capitalize(l[PAGES[step].name])}</li>
    ))}
  </ol>
)

function Total() {
  // Up to the delivery step the sum is goods and delivery only, so 20 and 3 show as 23; from
  // payment on it is the total of the whole order.
  const isOrder = steps.now === 'payment' || steps.now === 'summary'
  const { goods, delivery, total } = totalsOf(choices, state.CARRELLO)
  return (
    <p class="total">
      {isOrder ? l.totale_ordine : l.totale_carrello}{' '}
      <b id="carrello_totale">{euro(isOrder ? total : goods + delivery)}</b>
    </p>
  )
}

/** What the footer says in the place of its buttons. */
function Notice({ footer }: { footer: Exclude<Footer, string> }) {
  // The two kinds of notice are told apart by their key; what is not `failed` is `checking`.
  if ('failed' in footer) return <span role="alert">{footer.failed}</span>
  return (
    <span role="status">
      <span class="preloader" /> {footer.checking}
    </span>
  )
}

function Buttons({ footer }: { footer: Footer }) {
  // Undefined for `buttons` and `hidden`. With a notice the way on is hidden; the way back is
  // hidden only while something is being checked, so after a failure she can still go back and
  // correct it.
  const notice = typeof footer === 'string' ? undefined : footer
  return (
    // Each step has buttons of its own: the second tap of a double tap does not skip one.
    <div key={steps.now} class="buttons">
      <button
        type="button"
        class="pulsante secondario back"
        aria-label={l.back}
        hidden={notice && 'checking' in notice}
        onClick={pulsante_indietro}
      >
        <i class="fa fa-chevron-left" />
      </button>
      {notice && <Notice footer={notice} />}
      {/* It stays, and holds back further taps, while what it has begun looks at the address once more. */}
      <Pulsante
        {...{ id: 'pulsante_continua_ordine', hidden: !!notice }}
        azione={pulsante_continua}
        disabled={footer === 'hidden'}
      >
        {nextStep() ? [capitalize(l.continua), <i class="fa fa-chevron-right" />] : capitalize(l.concludi_ordine)}
      </Pulsante>
    </div>
  )
}

const Foot = () => {
  // A step that has set no footer gets the plain buttons.
  const footer = steps.footers[steps.now] ?? 'buttons'
  return (
    <footer class={{ hidden: footer === 'hidden' }}>
      <Total />
      <Buttons footer={footer} />
    </footer>
  )
}

/** The way from the cart to the order, over the whole app. */
const Checkout = defineComponent(() => {
  // Made before the first drawing, which needs `steps.all`. New options that arrive later do not
  // change the steps of this checkout.
  const shell = new Shell()
  void dati_cliente_online()
  refreshOptions().catch(console.warn)
  loadCourierArea()
  onMounted(shell.begin)
  // With the step back at the cart, a zone check still under way finds that the summary is gone
  // and drops its result.
  onBeforeUnmount(() => {
    shell.end()
    endSteps()
  })
  // Nothing is left to order.
  watch(
    () => state.CARRELLO.battute,
    lines => lines || carrello_hide(),
  )
  // Keys and screen readers go on in the step that has come.
  watch(
    () => steps.now,
    step => document.getElementById(`step-${step}`)?.focus({ preventScroll: true }),
    { flush: 'post' },
  )
  return () => (
    <div class="bottom-sheet purchase-sheet">
      <button type="button" class="band" onClick={() => carrello_hide()}>
        <i class="fa fa-times" /> {capitalize(l.completa_ordine_piu_tardi)}
      </button>
      <div class={['sheet', { loading: !shell.isReady }]}>
        <h2 class="spoken">{capitalize(l.carrello)}</h2>
        <Breadcrumb />
        <div class="middle">{shell.draw()}</div>
        {shell.isReady && <Foot />}
      </div>
    </div>
  )
})

export async function openPhoneCart() {
  // The shell writes to `state.CARRELLO` as soon as it is made, so the cart has to be ready before
  // the layer draws it.
  await cartReady
  const close = () => carrello_hide()
  return showLayer({ draw: () => <Checkout />, close, steps: stepsBack, stepBack: pulsante_indietro }, 'slide')
}
