import { ref, Transition } from 'vue'
import { capitalize } from '../kernel/format'
import { nocache } from '../kernel/http'
import { state } from '../kernel/state'
import { readKey } from '../kernel/storage'
import { l } from '../kernel/texts'
import { isPageCovered } from '../nav/modal'
import { apri } from '../nav/pages'
import { lateBars } from '../shop/banners'

/** The address of the shop's app in the phone's store, while the bar offers it. */
const store = ref('')

const isStore = (url?: string): url is string => /^(https?|market|itms-apps):/i.test(url ?? '')

/** Offers the shop's own app to who uses its web version on a phone. */
export function richiesta_scarica_app() {
  const agent = navigator.userAgent.toLowerCase()
  if (agent.includes('android')) slide_toggle_scarica_app(state.GRUPPO?.androidUrl)
  else if (/iphone|ipad/.test(agent)) slide_toggle_scarica_app(state.GRUPPO?.iosUrl)
  else if (agent.includes('windows phone') && readKey('windows_phone_installato') !== 'si')
    if (confirm('Vuoi Installare questa Morvik Sul tuo Windows Phone?'))
      void apri('windows_phone_installer.html', 'MORVIK INSTALLER')
}

/** A shop without an app in that store has nothing to offer. */
export function slide_toggle_scarica_app(url_?: string) {
  if (isStore(url_)) store.value = url_
}

export function apri_store(url_: string) {
  if (isStore(url_)) location.assign(url_)
}

function close() {
  store.value = ''
}

function download() {
  apri_store(store.value)
  close()
}

const DownloadBar = () => (
  <Transition name="bar" appear>
    {() =>
      // Views have their own buttons down there.
      store.value &&
      !isPageCovered() && (
        <div id="div_scarica_app">
          <button type="button" class="bar-close" aria-label={l.chiudi} onClick={close}>
            x
          </button>
          {state.GRUPPO?.app_icona && <img id="banner_icona_app" src={nocache(state.GRUPPO.app_icona, 1)} alt="" />}
          <p>
            <strong id="banner_nome_app">{state.GRUPPO?.app_nome}</strong>
            GRATIS
          </p>
          <button type="button" class="pulsante downloadAppButton" onClick={download}>
            <span id="banner_download_app">{capitalize(l.scarica)}</span>
          </button>
        </div>
      )
    }
  </Transition>
)

lateBars.push(DownloadBar)
