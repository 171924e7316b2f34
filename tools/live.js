// Runs before the app in the windows of `npm start`, and nowhere else.
{
  const PLACE = 'place_under_work'
  const MAP = 'update_lumenpass_version.json'

  /** The installed content takes what the last build has changed, before the app starts. */
  async function takeChanges() {
    const root = `.${BUILD.NOME_APP}`
    const installed = JSON.parse(await host.files.read(`${root}/morvik/${MAP}`).catch(() => 'null'))
    if (!installed) return
    const built = await (await fetch(`/www/morvik/${MAP}`, { cache: 'no-store' })).json()
    const changed = Object.keys(built).filter(name => built[name] !== installed[name])
    // An update that still waits for its turn is older, and so is the copy of the shop's styles.
    for (const old of ['morvik_tmp.json', 'cards/card_0/downloads/app_tema.css.php'])
      await host.files.remove(`${root}/${old}`).catch(() => {})
    for (const name of changed) await host.files.download(`/www/morvik/${name}`, `${root}/morvik/${name}`)
    await host.files.write(`${root}/morvik/${MAP}`, JSON.stringify(built))
  }

  /** Puts the page on screen into the address, from which the web version opens it by itself. */
  function keepPlace() {
    const place = sessionStorage.getItem(PLACE)
    // Further on in the history, the app loads its first entry anew.
    if (place === null || history.state?.level) return
    sessionStorage.removeItem(PLACE)
    const others = location.search
      .slice(1)
      .split('&')
      .filter(part => part && !/^(apri|menu)=/.test(part))
    history.replaceState(history.state, '', `?${[...others, place].filter(Boolean).join('&')}`)
  }

  let isOpening = false

  /** The installed app opens the page of its address too. */
  function openPlace() {
    const { apri, menu } = Object.fromEntries(new URLSearchParams(location.search))
    if (!apri) return
    isOpening = true
    const timer = setInterval(async () => {
      if (!document.getElementById('home_container')) return
      clearInterval(timer)
      const app = await import('app')
      app.apri(apri.replaceAll('ECMMRCL', '&'), menu, { transition_direction: 'no' })
      isOpening = false
    }, 50)
  }

  async function notePlace() {
    const { state } = await import('app')
    const { ultima_area: url, ultimo_titolo: title, sharing_link } = state
    // While the page of the address is still to come, it stays there.
    if (!url || isOpening || sharing_link) return
    const place = `apri=${url.replaceAll('&', 'ECMMRCL')}&menu=${encodeURIComponent(title)}`
    sessionStorage.setItem(PLACE, url === 'home.html' ? '' : place)
  }

  keepPlace()
  if (window.host) {
    host.ready = host.ready.then(() => takeChanges().catch(console.error))
    openPlace()
  }
  // Each message is the time of the last build, also the first one: that build may have ended while the window loaded.
  new EventSource(BUILDS).onmessage = async ({ data }) => {
    if (Number(data) < performance.timeOrigin) return
    await notePlace().catch(() => {})
    location.reload()
  }
}
