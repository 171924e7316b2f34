import { fileError } from '../paths'
import type { FileError, TransferOptions, UploadResult } from '../types'

/** Messages end up in logs, and a query may hold a secret. */
const named = (url: string) => url.split('?', 1)[0]

function answerError(url: string, status: number): FileError {
  return fileError(status === 404 ? 'missing' : 'connection', `${named(url)}: answer ${status}`, status)
}

function noAnswer(url: string, signal?: AbortSignal): FileError {
  return signal?.aborted
    ? fileError('aborted', `${named(url)}: stopped`)
    : fileError('connection', `${named(url)}: no answer`)
}

/** Hands the pieces of an answer to `write`, as they come. */
export async function fetchTo(
  url: string,
  write: (piece: Uint8Array<ArrayBuffer>) => void,
  { progress, signal }: TransferOptions,
) {
  const lost = () => {
    throw noAnswer(url, signal)
  }
  const response = await fetch(url, { signal, cache: 'no-store' }).catch(lost)
  if (!response.ok) throw answerError(url, response.status)
  // The length of a compressed answer says nothing about the bytes that arrive here.
  const total = response.headers.has('content-encoding') ? 0 : Number(response.headers.get('content-length'))
  const reader = response.body?.getReader()
  let loaded = 0
  while (reader) {
    const { done, value } = await reader.read().catch(lost)
    if (done) return
    write(value)
    loaded += value.length
    progress?.(loaded, total >= loaded ? total : undefined)
  }
}

/** `fetch` cannot report how much it has sent. */
export function post(url: string, name: string, file: Blob, { progress, signal }: TransferOptions) {
  return new Promise<UploadResult>((resolve, reject) => {
    const form = new FormData()
    form.append('file', file, name)
    const request = new XMLHttpRequest()
    request.open('POST', url)
    if (progress)
      request.upload.onprogress = event => progress(event.loaded, event.lengthComputable ? event.total : undefined)
    request.onloadend = () => {
      const { status, responseText: response } = request
      if (!status) reject(noAnswer(url, signal))
      else if (status >= 400) reject(answerError(url, status))
      else resolve({ status, response, bytesSent: file.size })
    }
    signal?.addEventListener('abort', () => request.abort())
    if (signal?.aborted) reject(noAnswer(url, signal))
    else request.send(form)
  })
}
