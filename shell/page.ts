export interface MainPage {
  /** The number that the page gives for its scripts; the page is none of ours when it is not positive. */
  scripts: number
  head: DocumentFragment
  body: string
}

const between = (text: string, start: string, end: string) => {
  const from = text.indexOf(start)
  const to = text.indexOf(end, from)
  return from < 0 || to < 0 ? '' : text.slice(from + start.length, to)
}

/** Takes the main page apart. What it needs only when it is opened by itself is left out. */
export function readMainPage(text: string): MainPage {
  const page = text.replace(between(text, '<lumeninitremove>', '</lumeninitremove>'), () => '')
  const head = document.createElement('template')
  head.innerHTML = between(page, '<head>', '</head>')
  return {
    scripts: Number.parseInt(/scripts="(\d+)/.exec(page)?.[1] ?? '0', 10),
    head: head.content,
    body: between(page, '<body>', '</body>'),
  }
}

/** The shell's styles must not reach into the app. */
export function cleanShellHead() {
  for (const script of document.head.querySelectorAll('script'))
    if (!script.src || /\/(xkrnl|index)\b/.test(script.src)) script.remove()
  for (const style of document.head.querySelectorAll('style, link[rel="stylesheet"]'))
    if (!style.getAttribute('href')?.includes('font-awesome')) style.remove()
}

/** Markup put in as text runs no script, so the map is made anew, its addresses being the main page's. */
function addImportMap(source: Element | null, address: string) {
  const { imports = {} } = JSON.parse(source?.textContent ?? '{}') as { imports?: Record<string, string> }
  for (const name in imports) imports[name] = new URL(imports[name] as string, address).href
  const map = document.createElement('script')
  map.type = 'importmap'
  map.textContent = JSON.stringify({ imports })
  document.head.append(map)
}

/** Fetches a module without running it. */
const preload = (address: string) =>
  new Promise((resolve, reject) => {
    const link = document.createElement('link')
    link.rel = 'modulepreload'
    link.href = address
    link.onload = resolve
    link.onerror = () => reject(new Error(`no such script: ${address}`))
    document.head.append(link)
  })

/** Turns the shell page into the main page and runs its scripts, in the page's order, once all of them have arrived. */
export async function assemble({ head, body }: MainPage, address: string) {
  cleanShellHead()
  if (!document.getElementById('base_tag')) {
    const base = document.createElement('base')
    base.id = 'base_tag'
    base.href = address
    document.head.append(base)
  }
  addImportMap(head.querySelector('script[type="importmap"]'), address)
  const scripts = Array.from(
    head.querySelectorAll('script[src]'),
    script => new URL(script.getAttribute('src') as string, address).href,
  )
  for (const script of head.querySelectorAll('script')) script.remove()
  const container = document.getElementById('morvik-container') as HTMLElement
  container.innerHTML = body
  container.append(head)
  await Promise.all(scripts.map(preload))
  for (const script of scripts) await import(/* @vite-ignore */ script)
}
