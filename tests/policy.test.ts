/*
 * Tries to run scripts in the page that the build does not name, and checks that none runs and
 * none is fetched. Each attempt would leave a trace if it worked: inline code adds its name to a
 * list, and the backend and the route record what is requested.
 */
import { expect } from 'vitest'
import { KINDS, pageSource, show, test } from './app'

const PAGES = 'http://shop.example/pages/'

test.concurrent.for(KINDS)(
  'the %s runs no script that its build does not name, or that nobody vouches for',
  async (kind, { open, backend, context }) => {
    // Runs before the scripts of the page. The setter lets the build write its settings but puts
    // the remote root on top, so that value survives whatever the build assigns.
    await context.addInitScript(ROOT_APP_REMOTA => {
      let env = {}
      const set = (built: object) => {
        env = { ...built, ROOT_APP_REMOTA }
      }
      Object.defineProperty(window, 'LUMENPASS_ENV', { get: () => env, set })
    }, PAGES)
    const asked: string[] = []
    await context.route(`${PAGES}**`, route => {
      asked.push(route.request().url())
      // The route would serve a working script, so an empty list means that the app did not ask,
      // not that loading failed.
      const headers = { 'access-control-allow-origin': '*', 'content-type': 'text/javascript' }
      return route.fulfill({ headers, body: pageSource('Offer') })
    })
    const page = await open(kind)

    // The same server under another host name counts as a foreign origin to the browser, and a
    // request that slipped through would still be recorded by the backend.
    const foreign = `${backend.url.replace('localhost', '127.0.0.1')}/foreign.js`
    const run = await page.evaluate(async foreign => {
      const run: string[] = []
      Object.assign(window, { run })
      const box = document.createElement('div')
      box.innerHTML = `<p id="host"></p><img src="data:," onerror="run.push('handler')"><a href="javascript:run.push('link')">x</a>`
      document.body.append(box, Object.assign(document.createElement('script'), { text: 'run.push("script")' }))
      box.querySelector('a')?.click()
      // Resolves on an error too, since a blocked script never fires its load event and the test
      // would hang.
      await new Promise(resolve => {
        const script = Object.assign(document.createElement('script'), {
          src: foreign,
          onload: resolve,
          onerror: resolve,
        })
        document.body.append(script)
      })
      return run
    }, foreign)
    expect(run).toEqual([])
    expect(backend.called('foreign.js')).toEqual([])

    await show(page, `${PAGES}offer.html`)
    await page.getByText("Per accedere a quest'area").waitFor()
    expect(asked).toEqual([])
  },
)
