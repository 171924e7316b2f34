const TIMEOUT_MS = 15_000

/**
 * Adds a script of somebody else to the page. Resolves when it has run or, with `callback`, when it has called that
 * global name. Rejects when it does not come in time.
 */
export const loadScript = (src: string, callback?: string) =>
  new Promise<unknown>((resolve, reject) => {
    const fail = () => reject(new Error(`${src.split('?')[0]} did not come`))
    if (callback) Object.assign(window, { [callback]: resolve })
    const onload = callback ? null : resolve
    document.head.append(Object.assign(document.createElement('script'), { src, onload, onerror: fail }))
    setTimeout(fail, TIMEOUT_MS)
  })

/** Does something once a run, for whoever asks. After a failure the next call tries again. */
export function once<T>(work: () => Promise<T>): () => Promise<T> {
  let done: Promise<T> | undefined
  return () => {
    done ??= work().catch(error => {
      done = undefined
      throw error
    })
    return done
  }
}
