import { contentType } from '../../host/content-type'
import type { Gruppo } from '../../src/kernel/types'
import { escaped, pageOf } from '../common/markup'
import { type Answer, file } from './answer'
import { picture } from './pictures'
import type { Call, Instance } from './registry'

/** The web version of one shop: the web app's folder, with the shop's own loading layer in the main page. */
export function web(path: string, call: Call, to: Instance): Answer {
  if (path === 'morvik') return openOnDesktop(call)
  // As it was called when people printed and saved its address.
  if (/^(morvik|index2?)\.php$/.test(path)) return toIndex(call.query)
  const end = endPages.get(path)
  if (end) return end
  const found = to.content.read(`morvik/${path}`)
  if (path !== 'index.html' || !found) return file(path, found)
  const layer = loadingLayer(to, /iPhone|iPad/.test(call.headers['user-agent'] ?? ''))
  return file(
    path,
    found
      .toString()
      .replace('<script src="/host.js"></script>\n', () => to.script && `<script>${to.script}</script>\n`)
      .replace(/<body[^>]*>/, body => body + layer),
  )
}

function toIndex(query: string): Answer {
  const target = new URL('http://localhost/index.html')
  target.search = query
  return { status: 302, headers: { Location: target.pathname + target.search } }
}

/** Desktop browsers come with the old query packed into one field. */
const openOnDesktop = ({ query }: Call) =>
  toIndex(`${new URLSearchParams(query).get('q') ?? ''}&visione_web=1`.replace(/^&/, ''))

const endPage = (text: string) =>
  file(
    'end.html',
    pageOf(
      text,
      `<p>Puoi chiudere questa finestra.
<script>window.opener?.postMessage({ address: location.href }, '*');setTimeout(() => window.close(), 5000)</script>`,
    ),
  )

/** Payments and the like end on these. The opener cannot read the address of a page of another origin, so they tell it. */
export const endPages = new Map([
  ['chiudi.html', endPage('Fatto!')],
  ['annulla.html', endPage('Operazione annullata.')],
])

function colour({ opzioni }: Gruppo, option: string, fallback: string) {
  const value = String(opzioni?.[option] ?? '')
  return /^[0-9a-f]{6}$/i.test(value) ? `#${value}` : fallback
}

/** The app removes the layer when it has something to show. When the app itself does not come, the layer says so. */
function loadingLayer(to: Instance, isApple: boolean) {
  const { shop } = to
  const { texture, tipo_sfondo } = shop.opzioni ?? {}
  const icon = shop.app_icona || shop.logo
  const background = texture ? ` url(${JSON.stringify(texture)})` : ''
  const fit = tipo_sfondo === '1' ? 'background-size:cover' : ''
  return `<div id="morvik-initial-loader" role="status" style="background:${colour(shop, 'colore_app', '#ffffff')}${escaped(background)};${fit}">
<style>
#morvik-initial-loader{position:fixed;inset:0;z-index:100000;display:flex;flex-direction:column;align-items:center;justify-content:center;gap:24px;padding:24px;box-sizing:border-box;text-align:center;font:600 1.25rem system-ui,sans-serif;color:${colour(shop, 'colore_loader', '#555555')}}
#morvik-initial-loader img{width:112px;max-height:112px;object-fit:contain;border-radius:24px}
#morvik-initial-loader button{min-width:200px;min-height:48px;border:0;border-radius:24px;background:${colour(shop, 'colore_loader', '#555555')};color:#fff;font:inherit}
#morvik-initial-loader i{width:32px;height:32px;box-sizing:border-box;border:3px solid;border-right-color:transparent;border-radius:50%;animation:morvik-turn 1s linear infinite}
@keyframes morvik-turn{to{transform:rotate(1turn)}}
@media (prefers-reduced-motion:reduce){#morvik-initial-loader i{animation-duration:4s}}
</style>
${icon ? `<img src="${escaped(inline(icon, to))}" alt="">` : ''}<span>${escaped(shop.nome_gruppo)}</span>
${isApple ? '<small>Caricamento in corso..</small>' : '<i></i>'}
<script>{
const layer = document.currentScript.parentElement
const end = () => {
  if (document.getElementById('root')?.firstChild) return layer.remove()
  layer.querySelector('i, small')?.replaceWith(
    'Non riusciamo a raggiungere il negozio.',
    Object.assign(document.createElement('button'), { textContent: 'riprova', onclick: () => location.reload() }),
  )
}
addEventListener('error', ({ target }) => (target === window || target.type === 'module') && end(), true)
setTimeout(end, 15000)
}</script></div>`
}

/** The picture comes with the page, so the layer never shows half. */
function inline(address: string, to: Instance) {
  const own = address.startsWith(`${to.url}/shop/`) && picture(address.slice(`${to.url}/shop/`.length), to.shop)
  return own ? `data:${contentType(address)};base64,${own.toString('base64')}` : address
}
