const CHECK_EVERY = 10_000

/** Reports once when a download has moved no byte between two looks. */
export function download_init(stalled: () => void) {
  let loaded = 0
  let reference = 0
  const timer = setInterval(() => {
    if (loaded === reference) {
      clearInterval(timer)
      stalled()
    }
    reference = loaded
  }, CHECK_EVERY)
  return {
    moved(bytes: number) {
      loaded = bytes
      reference ||= bytes
    },
    stop: () => clearInterval(timer),
  }
}
