import { startAnew } from '../../host/link'
import { host } from '../kernel/host'

/** Stands in for everything while the shop cannot be reached and nothing of it is saved here. */
export const StartFailure = () => (
  <div id="start-failure" class="result">
    <i class="fa fa-refresh" />
    <p class="descrizione">
      Non riusciamo a raggiungere il negozio.
      <br />
      Controlla la connessione a internet e riprova.
    </p>
    <button type="button" class="pulsante" onClick={() => startAnew(host(), window.shell?.link)}>
      riprova
    </button>
  </div>
)
