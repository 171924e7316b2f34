import type { VNodeChild } from 'vue'
import { sameCustomer } from '../customer/record'
import { capitalize } from '../kernel/format'
import { host } from '../kernel/host'
import type { LegacyFields } from '../kernel/legacy'
import type { Read } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { kept } from '../nav/kept'
import { Failure } from '../nav/message'
import { Page } from '../nav/page'
import { apri } from '../nav/pages'
import { byToken, PagedList, PagedRows } from '../widgets/pagedList'
import { setupTabs } from '../widgets/swipeTabs'
import { CouponCard, OwnCouponCard } from './cards'
import { asKnown, dropFromList, keepList, listForTill, readOwnList } from './kept'
import './lists.css'
import { type Coupon, type OwnCoupon, readCoupon, readOwnCoupon } from './types'

type Listed = { id: string }
export type CouponTab = {
  title: string
  /** What the service is asked for. */
  fields: LegacyFields
  item: Read<Listed>
  row(coupon: Listed): VNodeChild
  /** What the device notes of them: to be shown at a till without a network, or never to be offered again. */
  keeps?: 'usable' | 'used'
}

type Open = (id: string) => unknown

/** The rows of offers. */
export const offerRow = (open: Open) => ({
  item: readCoupon,
  row: (coupon: Coupon) => <CouponCard coupon={coupon} onClick={() => open(coupon.id)} />,
})

const ownRow = (open: Open) => ({
  item: readOwnCoupon,
  row: (coupon: OwnCoupon) => <OwnCouponCard coupon={coupon} onClick={() => open(coupon.id)} />,
})

/** The coupons that the customer has got from this shop: those that she can use, and those that she has used. */
export const ownTabs = (title: string, open: Open): CouponTab[] => [
  { title, fields: { tipo: 'assegnati' }, ...ownRow(open), keeps: 'usable' },
  { ...usedTab('assegnati_usati', open), keeps: 'used' },
]

export const usedTab = (tipo: string, open: Open): CouponTab => ({
  title: state.GRUPPO?.mess_text_usati || l.coupons_used,
  fields: { tipo },
  ...ownRow(open),
})

/** A word for a failure tells nothing of them. */
const listed = (answer: unknown) => (Object.hasOwn(Object(answer), 'coupon') ? readOwnList(answer).coupon : undefined)

/** The first ones that she can use, as they were seen last. */
function forTill() {
  const isStill = sameCustomer()
  return {
    keep(answer: unknown) {
      const coupons = listed(answer)
      return coupons && isStill() && keepList(coupons)
    },
    read: listForTill,
  }
}

/** What she has used meanwhile goes at once: the server may be out of reach. */
async function renew(list: PagedList<Listed>, { keeps }: CouponTab) {
  if (!list.items.length) return
  if (keeps === 'usable') list.items = await asKnown(list.items as OwnCoupon[])
  await list.renew()
}

/** Those that she has seen as used. */
const asUsed = () => ({
  keep: (answer: unknown) => dropFromList(...(listed(answer) ?? []).map(({ id }) => id)),
  read: async () => undefined,
})

/**
 * Lists of coupons side by side, each read when it is first looked at. Back from a coupon leads to where it was chosen.
 * What has become of it is then asked for.
 */
export abstract class CouponLists<K extends string = never> extends Page<K | 'pag'> {
  protected look = 'coupon-lists'
  private tabs = kept('tabs', () => {
    const tabs = setupTabs()
    tabs.tabLoadPage(Math.max(0, Math.trunc(Number(this.request.pag)) || 0))
    return tabs
  })

  protected showLists(service: string, tabs: CouponTab[]) {
    const lists = kept('lists', () =>
      tabs.map(
        ({ fields, item, keeps }) =>
          new PagedList(service, {
            item,
            fields,
            paging: byToken('coupon'),
            spare: keeps && (keeps === 'usable' ? forTill : asUsed)(),
          }),
      ),
    )
    lists.forEach((list, index) => void renew(list, tabs[index]))
    const elements = tabs.map(({ title, row }, index) => ({
      title,
      content: () =>
        lists[index].answer || this.tabs.activeTab === index ? (
          <PagedRows list={lists[index]} row={row} empty={l.no_coupon_available} />
        ) : (
          <div class="preloader coupon-wait" />
        ),
    }))
    this.tabs.init(elements.length ? elements : [{ title: '' }])
  }

  override briciola_extension() {
    return this.tabs.header()
  }

  /** Without a network she cannot see what is offered, and still use what she has. */
  override draw() {
    const { failure, begin } = this
    if (!failure || !host()) return super.draw()
    const open = () => apri('coupon_new_assegnati.html', l.imieicoupon)
    return (
      <Failure {...failure} retry={begin}>
        <button type="button" class="pulsante secondario" onClick={open}>
          {capitalize(l.imieicoupon)}
        </button>
      </Failure>
    )
  }

  content() {
    return this.tabs.content({ class: this.look })
  }
}
