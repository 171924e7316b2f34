import type { FunctionalComponent, VNodeChild } from 'vue'
import { sameCustomer } from '../customer/record'
import { ialert } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { whileBlocked } from '../kernel/guard'
import { nocache } from '../kernel/http'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { Markup } from '../kernel/markup'
import { on } from '../kernel/signals'
import { l } from '../kernel/texts'
import { exception, parseJson } from '../kernel/util'
import { Page } from '../nav/page'
import { apri_briciola, controlla_connessione } from '../nav/pages'
import { Nothing } from '../nav/results'
import { checkIfAppCanUseAndShowMessage } from '../shop/areas'
import { Pulsante } from '../widgets/pulsante'
import { Countdown } from './countdown'
import './coupon.css'
import { CouponPrice, Ribbon, usedText } from './offer'
import { type Answer, refuse } from './steps'
import { type AnyCoupon, type CouponDetail, readCouponDetail } from './types'

/** Without a network there is none. What is said of the offer across its corner stays. */
const hidePicture = ({ target }: Event) => (target as Element).closest('.coupon-picture')?.classList.add('missing')

/** What a coupon is and costs, its state across the picture, and how many are left. */
export const CouponFront: FunctionalComponent<{ coupon: AnyCoupon; stato?: string; left?: string }> = props => {
  const { nome, img, sconto, descrizione, condizioni } = props.coupon
  return (
    <article class="coupon-front scheda">
      {img?.src && (
        <div class="coupon-picture">
          <img src={nocache(img.src, 1)} alt="" onError={hidePicture} />
          <Ribbon stato={props.stato} />
        </div>
      )}
      <Markup tag="h2" class="titoli" text={nome} />
      <div class="coupon-terms">
        <div>
          <CouponPrice coupon={props.coupon} />
          {sconto && <Markup class="coupon-discount" text={`${capitalize(l.sconto)} ${sconto}`} />}
        </div>
        {props.left && <Markup tag="span" class="coupon-left" text={props.left} />}
      </div>
      {descrizione && <Markup class="coupon-text" text={descrizione} />}
      {condizioni && <Markup class="coupon-text conditions" text={condizioni} />}
    </article>
  )
}
CouponFront.props = ['coupon', 'stato', 'left']

/** One coupon, and at the bottom, always in reach, what can be done with it. */
export abstract class CouponPage<C extends AnyCoupon, K extends string = never> extends Page<K | 'id'> {
  /** Null when there is none. */
  coupon: C | null | undefined = undefined
  /** She has asked for something that cannot be taken back, and nobody has said yet what has become of it. */
  isInDoubt = false
  private reads = 0
  private wasLost = false

  constructor(...given: ConstructorParameters<typeof Page<K | 'id'>>) {
    super(...given)
    // Who has gone on keeps nobody waiting.
    this.atEnd(() => {
      this.isAtWork = false
    })
    this.atEnd(on('isOrdering', () => this.isAtWork))
  }

  protected abstract ask(): Promise<C | null>
  protected abstract drawCoupon(coupon: C): VNodeChild
  protected abstract panel(coupon: C): VNodeChild

  /** For pages that ask for something: whether the coupon shows that it has happened, and what comes then. */
  protected isDone(_coupon: C) {
    return false
  }
  protected finish(_id?: string): unknown {
    return undefined
  }
  /** What is said while nobody knows. */
  protected doubt() {
    return ''
  }

  override async onShown() {
    if (checkIfAppCanUseAndShowMessage('coupons_area', apri_briciola)) await this.open()
  }

  /** Nothing from outside comes between a tap and what she is told of it. */
  private isAtWork = false
  protected action(work: () => unknown) {
    return async () => {
      this.isAtWork = true
      try {
        await work()
      } finally {
        this.isAtWork = false
      }
    }
  }

  protected open(): Promise<void> {
    return this.load(this.read())
  }

  /** A service answers nothing for a coupon that it does not know. */
  protected async askFor<R>(service: string, fields: LegacyFields, read: (answer: unknown) => R): Promise<R | null> {
    const { responseText } = await webserviceAsync(service, { ...fields, coupon: this.request.id })
    if (!responseText) return null
    const answer = parseJson(responseText)
    // A word for a failure may be JSON as well.
    if (!Object(answer).nome) throw exception()
    return read(answer)
  }

  /** Only what was asked last counts: a late answer may be from before a change. */
  protected async read() {
    const own = ++this.reads
    const isStill = sameCustomer()
    const coupon = await this.ask()
    if (own === this.reads && isStill()) await this.take(coupon)
  }

  protected take(coupon: C | null): void | Promise<void> {
    this.coupon = coupon
    this.isInDoubt = false
  }

  /** Asks for what happens once only. A refusal says why; whatever happens, the button is free again. */
  protected async send(service: string, fields: LegacyFields, failure: string) {
    if (!controlla_connessione()) return void ialert(failure)
    this.reads++
    await this.live(this.noteSent())
    const sent = webserviceAsync<Answer>(service, fields, { json: true }).catch(() => undefined)
    const answer = (await this.live(whileBlocked(sent)))?.responseJSON
    if (!answer) return this.findOut(failure)
    if (answer.message === 'ok') return this.accept(answer, failure)
    // What was sent before may have come through after all.
    if (this.wasLost && (await this.hasCome())) return this.finish()
    if (!this.wasLost) await this.live(this.noteRefused(answer))
    await refuse(answer)
    // It may have run out, or been used, while she was looking.
    await this.refresh()
  }

  /** For what has to be on the device before anything is sent. */
  protected noteSent(): void | Promise<void> {}
  /** For what has to go from there when it has clearly not happened. */
  protected noteRefused(_answer: Answer): void | Promise<void> {}

  protected accept({ coupon }: Answer, _failure: string): unknown {
    return this.finish(coupon)
  }

  /** Where an answer got lost, only the server can tell whether there is anything left to ask for. */
  protected async findOut(failure = '') {
    this.isInDoubt = true
    this.wasLost = true
    if (await this.hasCome()) await this.finish()
    else void ialert(this.isInDoubt ? l.controlla_connessione : failure)
  }

  private async hasCome() {
    await this.live(this.read().catch(console.warn))
    return !this.isInDoubt && !!this.coupon && this.isDone(this.coupon)
  }

  content() {
    const { coupon } = this
    return coupon === null ? <Nothing text={l.coupon_gone} /> : coupon && this.drawCoupon(coupon)
  }

  override external_content() {
    const { coupon, isInDoubt } = this
    const panel = isInDoubt
      ? [this.status(this.doubt()), <Pulsante azione={() => this.findOut()}>{l.retry}</Pulsante>]
      : coupon && this.panel(coupon)
    return panel && <div class="coupon-panel">{panel}</div>
  }

  /** Why it can no longer be used. */
  protected endText({ bruciato, scaduto }: C): string {
    if (bruciato) return usedText(bruciato)
    return scaduto ? `${capitalize(l.scaduto)} ${scaduto}` : ''
  }

  protected status(text: string) {
    return text && <Markup {...{ role: 'status' }} class="coupon-status" text={text} />
  }

  /** The time to a moment, under its caption. */
  protected countdown(
    to: number | undefined,
    { caption = l.tempo_rimasto, days = 'giorni', over = l.scaduto, end = () => {} } = {},
  ) {
    return (
      <p class="coupon-time">
        {!!to && [<small>{capitalize(caption)}</small>, <Countdown key={to} {...{ to, days, over }} onEnd={end} />]}
      </p>
    )
  }

  /** Says so when the time of the coupon is up. */
  protected isInTime({ timestamp_scadenza: end }: C): boolean {
    const isOver = !!end && end <= Date.now() / 1000
    if (isOver) void ialert(l.coupon_scaduto, { title: 'Tempo scaduto' })
    return !isOver
  }
}

/** An offer: once the customer has it, there is nothing more to ask for. */
export abstract class OfferPage<K extends string = never> extends CouponPage<CouponDetail, K> {
  protected service = 'coupon_new.php'

  protected ask() {
    return this.askFor(this.service, { tipo: 'coupon' }, readCouponDetail)
  }

  protected override isDone({ stato }: CouponDetail) {
    return stato === 'ottenuto'
  }

  protected override doubt() {
    return l.coupon_perhaps_yours
  }
}
