import { defineAsyncComponent, defineComponent, nextTick, onMounted, watch } from 'vue'
import { CartFooter, CartStatus } from '../cart/footer'
import { MessageBanner } from '../customer/banner'
import { headerPhoto } from '../customer/photo'
import { mustEnterPin } from '../customer/signIn'
import { run } from '../kernel/actions'
import { Dialogs } from '../kernel/dialogs'
import { backup_path } from '../kernel/files'
import { capitalize } from '../kernel/format'
import { oneAtATime } from '../kernel/guard'
import { host } from '../kernel/host'
import { nocache } from '../kernel/http'
import { isDarkModeEnabled } from '../kernel/metrics'
import { state } from '../kernel/state'
import { isOn, l, option } from '../kernel/texts'
import { wait } from '../kernel/util'
import { adjust_scroller, bar, headerButton } from '../nav/bar'
import { Cover } from '../nav/cover'
import { Dimmer } from '../nav/dimmer'
import { Layer } from '../nav/LayerBox'
import { isHeaderCovered, isLoading, isPageCovered, ModalViews, Popups, screenUnderHeader } from '../nav/modal'
import { currentPage } from '../nav/page'
import { apri, mayLeaveAll, pressBack } from '../nav/pages'
import { Area, Screen } from '../nav/places'
import { HOME, NavigationService } from '../nav/stack'
import { FullScreenLoader, WaitBox } from '../nav/wait'
import { Banner, Bars } from '../shop/banners'
import { FilterButton } from '../shop/filter'
import { Sponsor } from '../shop/sponsor'
import { backgroundStyle } from '../shop/theme'

const HOME_MS = 100

const { unique_click } = oneAtATime()

/** From the header, pages open without any view left above them. */
const openFromHeader = (url: string, title?: string) =>
  unique_click(async () => {
    if (!(await mayLeaveAll())) return
    await NavigationService.clearAll()
    void apri(url, title, { transition_direction: title ? 'left' : 'right' })
  })

function HeaderLabel() {
  const nome_gruppo = state.GRUPPO?.nome_gruppo
  const phone = option('header')
  const picture = (address: string, layout: string) =>
    address ? (
      <img class={layout} src={nocache(backup_path(address), 1)} alt={nome_gruppo} />
    ) : (
      <span class={layout}>{nome_gruppo}</span>
    )
  return (
    <button type="button" id="header-label" onClick={() => openFromHeader('home.html')}>
      {picture(phone, 'only_mobile')}
      {picture(option('header_desktop') || phone, 'only_desktop')}
    </button>
  )
}

function Customer() {
  const { nome, cognome } = state.DATI ?? {}
  return (
    <button
      type="button"
      id="img_login_wrapper"
      aria-label={l.i_tuoi_dati}
      onClick={async () => (await mayLeaveAll()) && run({ do: 'customerData' })}
    >
      <img
        id="img_login"
        src={headerPhoto.value || 'images/user-shape.svg'}
        alt=""
        onError={() => {
          headerPhoto.value = ''
        }}
      />
      {isOn('nominativo_show') && (
        <span id="img_login_nominativo">
          <span>{capitalize(nome)}</span>
          <span>{capitalize(cognome)}</span>
        </span>
      )}
    </button>
  )
}

function Extension() {
  const screen = screenUnderHeader()
  return <div id="briciola_extension">{screen && <Screen draw={screen.briciola_extension} />}</div>
}

function ExternalContent() {
  const page = currentPage()
  return page ? <Screen draw={page.external_content} /> : null
}

const UpdateLayers = defineAsyncComponent(async () => {
  await wait(HOME_MS)
  return (await import('../install/manualUpdate')).UpdateLayers
})
/** The web version has no installed content, and never updates it. Elsewhere the home is painted first. */
const Updates = () => (host() && state.LOAD_COMPLETE ? <UpdateLayers /> : null)

/** Nothing leads past the PIN of an account. */
const Header = () => (
  <header id="header_fix" class="colore2" hidden={!bar.shown} inert={isHeaderCovered()}>
    <div id="header" hidden={!bar.header} style={backgroundStyle('texture_header', 'tipo_sfondo_header')}>
      {!mustEnterPin() && (headerButton.value?.() ?? (state.LOGIN && <Customer />))}
      <HeaderLabel />
      {!mustEnterPin() && (
        <button
          type="button"
          id="info_rivenditore"
          aria-label="Info"
          onClick={() => openFromHeader('info_rivenditore.html', 'INFO')}
        >
          <i class="fa fa-info-circle" />
        </button>
      )}
    </div>
    <div id="briciola" hidden={!bar.briciola}>
      <div class="briciola-row">
        <button type="button" id="history_back" hidden={mustEnterPin()} aria-label={l.back} onClick={pressBack}>
          <i class="fa fa-angle-left" />
          <span class="back_text_element">{l.back}</span>
        </button>
        <h1 id="briciola_label" aria-live="polite">
          {bar.label}
        </h1>
        <FilterButton />
      </div>
      <Extension />
    </div>
  </header>
)

const Spinner = (props: { id?: string }) => (
  <div id={props.id} class="preloader late" role="status" aria-label={l.caricamento_in_corso} />
)

/** The layers that hold back taps while something important is under way. */
const Layers = defineComponent(() => () => [
  isLoading() && <Spinner id="main_loader" />,
  state.blockingLoader > 0 && (
    <div id="blockingMainLoaderLayer">
      <Spinner />
    </div>
  ),
  state.blockingLayer && <div id="blockingMainLayer" />,
])

/** The row under the title goes while a view covers the page: what lies below must neither move nor lose its place. */
async function keepPlace(scroller: HTMLElement, isCovered: boolean) {
  const { offsetTop, scrollTop } = scroller
  await nextTick()
  scroller.style.paddingTop = isCovered ? `${Math.max(0, offsetTop - scroller.offsetTop)}px` : ''
  scroller.scrollTop = scrollTop
}

const pageName = () => state.ultima_area.split('?', 1)[0]

/** On the way to dinner every line of the screen is the menu's, and at the till the customer's. */
const needsRoom = () => /(^|\/)(selforder|cerca|card|pagamento|scegli|carica_manuale)_/.test(pageName())

/** What the shop advertises. Its banners stand on the home page alone. */
const Advertising = () => (needsRoom() || mustEnterPin() ? undefined : [<Sponsor />, pageName() === HOME && <Banner />])

/** The shop's picture stands behind the pages and the views. */
function ground() {
  const picture = isDarkModeEnabled() ? undefined : backgroundStyle('texture', 'tipo_sfondo')
  const style = { '--texture': picture?.backgroundImage, '--texture-size': picture?.backgroundSize }
  return { class: { textured: picture, 'signed-in': state.LOGIN }, style }
}

export const MainPage = defineComponent(() => {
  onMounted(() => {
    const scroller = document.getElementById('page-scroller')
    if (!scroller) return
    // Whatever changes the header leaves the page, and the views over it, more or less room.
    const observer = new ResizeObserver(adjust_scroller)
    observer.observe(scroller, { box: 'border-box' })
    // What the header takes the bars below may give up at once: then the page is moved, and as high as before.
    const header = document.getElementById('header_fix')
    if (header) observer.observe(header, { box: 'border-box' })
    watch(
      () => screenUnderHeader() !== currentPage(),
      isCovered => keepPlace(scroller, isCovered),
    )
  })
  return () => (
    <div id="main" {...ground()}>
      <div id="background-layer" class="texture-background" />
      <div id="page">
        <Header />
        <MessageBanner />
        {/* It stands under the page, but keys come to it before they have been through the whole page. */}
        <div class="under-page" inert={isPageCovered()}>
          {!mustEnterPin() && <CartFooter />}
        </div>
        <main id="page-scroller" tabindex={0} inert={isPageCovered()}>
          <Area id="content" />
        </main>
        <div id="external_content" inert={isPageCovered()}>
          <ExternalContent />
        </div>
        <Bars>
          <div inert={isPageCovered()}>{Advertising()}</div>
        </Bars>
      </div>
      <div id="views">
        <ModalViews />
        <Popups />
      </div>
      <Layer />
      <CartStatus />
      <Dimmer />
      <Cover />
      <FullScreenLoader />
      <Layers />
      <WaitBox />
      <Updates />
      <Dialogs />
    </div>
  )
})
