import { Page, writeKey } from 'app'

/** How to keep the web version on a Windows Phone, which has no app of the shop. */
export default class WindowsPhoneInstaller extends Page {
  override onShown() {
    writeKey('windows_phone_installato', 'si')
  }

  content() {
    return (
      <ol class="install-steps scheda">
        <li>
          Apri il menu del browser con il tasto <kbd>…</kbd>
        </li>
        <li>
          Scegli <strong>Aggiungi a start</strong>
        </li>
        <li>Apri la web app dalla schermata iniziale</li>
      </ol>
    )
  }
}
