import { defineComponent } from 'vue'
import { run } from '../kernel/actions'
import { Dialogs } from '../kernel/dialogs'
import { backup_path } from '../kernel/files'
import { nocache } from '../kernel/http'
import { isDesktopStyleMorvik } from '../kernel/metrics'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { Area } from '../nav/areas'
import { BriciolaExtension, bar, ExternalContent } from '../nav/bar'
import { Dimmer } from '../nav/dimmer'
import { ModalViews, Popups } from '../nav/modal'
import { apri, apri_briciola } from '../nav/pages'
import { NavigationService } from '../nav/stack'
import { backgroundStyle, isDarkModeEnabled } from '../start/theme'

/** From the header, pages open without any view left above them. */
async function openFromHeader(url: string, title?: string) {
  await NavigationService.clearAll()
  await apri(url, title, { transition_direction: title ? 'left' : 'right' })
}

function HeaderLabel() {
  const { opzioni, nome_gruppo } = state.GRUPPO ?? {}
  const phone = String(opzioni?.header ?? '')
  const picture = (address: string, layout: string) =>
    address ? (
      <img class={layout} src={nocache(backup_path(address), 1)} alt={nome_gruppo} />
    ) : (
      <span class={layout}>{nome_gruppo}</span>
    )
  return (
    <button type="button" id="header-label" onClick={() => openFromHeader('home.html')}>
      {picture(phone, 'only_mobile')}
      {picture(String(opzioni?.header_desktop ?? '') || phone, 'only_desktop')}
    </button>
  )
}

function Customer() {
  const { foto, nome, cognome } = state.DATI ?? {}
  return (
    <button type="button" id="img_login_wrapper" aria-label={l.i_tuoi_dati} onClick={() => run({ do: 'customerData' })}>
      <img id="img_login" src={foto || 'images/user-shape.svg'} alt="" />
      {state.GRUPPO?.opzioni.nominativo_show === '1' && (
        <span id="img_login_nominativo">
          {nome} {cognome}
        </span>
      )}
    </button>
  )
}

const Header = () => (
  <header id="header_fix" class="colore2">
    <div id="header" hidden={!bar.header} style={backgroundStyle('texture_header', 'tipo_sfondo_header')}>
      {state.LOGIN && <Customer />}
      <HeaderLabel />
      <button
        type="button"
        id="info_rivenditore"
        aria-label="Info"
        onClick={() => openFromHeader('info_rivenditore.html', 'INFO')}
      >
        <i class="fa fa-info-circle" />
      </button>
    </div>
    <div id="briciola" hidden={!bar.briciola}>
      <div class="briciola-row">
        <button type="button" id="history_back" aria-label={l.back} onClick={() => apri_briciola()}>
          <i class="fa fa-angle-left" />
          <span class="back_text_element">{l.back}</span>
        </button>
        <h1 id="briciola_label">{bar.label}</h1>
      </div>
      <div id="briciola_extension" hidden={!bar.extensionShown}>
        <BriciolaExtension />
      </div>
    </div>
  </header>
)

/** The layers that hold back taps while something important is under way. */
const Layers = defineComponent(() => () => [
  state.mainLoader && <div id="main_loader" class="preloader" role="status" />,
  state.blockingLoader && (
    <div id="blockingMainLoaderLayer">
      <div class="preloader" role="status" />
    </div>
  ),
  (state.blockingLayer || state.waiting > 0) && (
    <div id="blockingMainLayer">{state.waiting > 0 && <div class="preloader late" role="status" />}</div>
  ),
])

export const MainPage = () => (
  <div id="main" class={{ 'desktop-mode': isDesktopStyleMorvik() }}>
    <div id="background-layer" style={isDarkModeEnabled() ? undefined : backgroundStyle('texture', 'tipo_sfondo')} />
    <div id="page">
      <Header />
      <main id="page-scroller">
        <Area id="content" />
        <div id="banner_br" />
      </main>
      <div id="external_content">
        <ExternalContent />
      </div>
    </div>
    <ModalViews />
    <Popups />
    <Dimmer />
    <Layers />
    <Dialogs />
  </div>
)
