/*
 * Lets code that needs a device, a server or a browser run in plain Node. testHost keeps files as
 * a map from path to text, testServer answers real HTTP requests and records them, and testStorage
 * and TestParser cover the small part of the browser's interfaces that they implement. Hosts that
 * get the same map share their files. A server has to be closed by whoever started it.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { fileError } from '../host/paths'
import type { Files, Host } from '../host/types'

/** A device in memory, for tests. A second one with the same `stored` files is the device after a restart. */
export function testHost(stored = new Map<string, string>(), members: Partial<Host> = {}): Host {
  const read = (path: string) => {
    // Only undefined means missing; an empty text is a file like any other.
    const text = stored.get(path)
    if (text === undefined) throw fileError('missing', path)
    return text
  }
  // The slash keeps a folder a from claiming the files of ab. The result is a new array, so
  // entries can be deleted while it is walked.
  const inside = (folder: string) => [...stored.keys()].filter(path => path.startsWith(`${folder}/`))
  const files: Partial<Files> = {
    read: async path => read(path),
    write: async (path, data) => void stored.set(path, typeof data === 'string' ? data : await data.text()),
    append: async (path, text) => void stored.set(path, (stored.get(path) ?? '') + text),
    // Folders exist only through the files in them, so makeFolder has nothing to do and an empty
    // folder does not exist.
    exists: async path => stored.has(path) || inside(path).length > 0,
    // With a/b.txt, a/c/d and a/c/e stored, listing a gives b.txt and c: the rest of each path is
    // cut at its first slash, and the set drops the second c.
    list: async folder => [...new Set(inside(folder).map(path => path.slice(folder.length + 1).split('/')[0]))],
    makeFolder: async () => {},
    async move(from, to) {
      // Reading comes first, so a missing source throws before anything has changed.
      stored.set(to, read(from))
      stored.delete(from)
    },
    copy: async (from, to) => void stored.set(to, read(from)),
    async remove(path) {
      // The filter does the deleting and keeps the names that were there, which covers a file as
      // well as a whole folder.
      const gone = [path, ...inside(path)].filter(name => stored.delete(name))
      if (!gone.length) throw fileError('missing', path)
    },
    url: path => `/files/${path}`,
    async download(url, path) {
      // A request that gets no answer becomes a connection error, and a bad status a missing file;
      // in both cases nothing is stored.
      const response = await fetch(url).catch(() => {
        throw fileError('connection', url)
      })
      if (!response.ok) throw fileError('missing', url, response.status)
      stored.set(path, await response.text())
    },
  }
  // The given members come last and replace a default as a whole: passing files drops all the file
  // methods above.
  return {
    ready: Promise.resolve(),
    device: { uuid: 'device-1', platform: 'Android', model: '', manufacturer: '', version: '' },
    files: files as Files,
    secrets: { protect: async text => text, reveal: async text => text },
    browser: { open: () => null },
    online: () => true,
    language: async () => 'it',
    openExternal() {},
    closeKeyboard() {},
    hideSplash() {},
    exit() {},
    on: () => () => {},
    ...members,
  }
}

export type Recorded = { method?: string; url: string; headers: NodeJS.Dict<string | string[]>; body: string }

/** A server on loopback that keeps its requests. `answer` gives a text, or a status and a text. */
export async function testServer(answer: (request: Recorded) => string | [status: number, text: string]) {
  const requests: Recorded[] = []
  const server = createServer(async (request, response) => {
    let body = ''
    for await (const piece of request) body += piece
    const recorded = { method: request.method, url: request.url ?? '', headers: request.headers, body }
    requests.push(recorded)
    const given = answer(recorded)
    const [status, text] = typeof given === 'string' ? [200, given] : given
    response.writeHead(status, { 'Content-Type': /^[[{]/.test(text) ? 'application/json' : 'text/html' }).end(text)
  })
  // Port 0 lets the system pick a free port, so the address is known only once the server listens.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  return {
    requests,
    root: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    close() {
      // Kept-alive connections would otherwise hold up close, which waits for them to end.
      server.closeAllConnections()
      return new Promise(resolve => server.close(resolve))
    },
  }
}

/** Local storage for tests that run without a browser. */
export function testStorage(): Storage {
  const kept = new Map<string, string>()
  return {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
    removeItem: (key: string) => void kept.delete(key),
  } as Storage
}

const MARKS: Record<string, string> = { grave: '\u0300', acute: '\u0301', circ: '\u0302', uml: '\u0308' }
const SIGNS: Record<string, string> = { amp: '&', euro: '€', lt: '<', gt: '>', quot: '"', nbsp: '\u00a0' }

/** Reads the text of simple markup, where there is no browser. */
export class TestParser {
  /**
   * Tags go first, so that &lt;b&gt; ends as the text <b> and is not removed. For &egrave; the
   * letter e and its combining mark are joined into the single character è. An entity that is not
   * in the tables stays as written.
   */
  parseFromString(markup: string) {
    const textContent = markup
      .replace(/<[^>]*>/g, '')
      .replace(/&(\w)(grave|acute|circ|uml);/g, (_, letter, mark) => (letter + MARKS[mark]).normalize('NFC'))
      .replace(/&(\w+);/g, (entity, name) => SIGNS[name] ?? entity)
    return { body: { textContent } }
  }
}
