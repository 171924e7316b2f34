import type { View } from '../nav/view'

const two = (n: number) => String(n).padStart(2, '0')

/** The minutes within the hour, and the seconds, until a moment. Nothing once it has come. */
export function timeLeft(end: number, now = Date.now()): [minutes: string, seconds: string] | undefined {
  const left = end - now
  return left > 0 ? [two(Math.floor(left / 60_000) % 60), two(Math.floor(left / 1000) % 60)] : undefined
}

/** When an offer ends that lasts so many minutes from when it was first shown. Nothing while one of the two is not known. */
export function endOf(minutes: number, shown: string): number | undefined {
  const end = new Date(shown).getTime() + minutes * 60_000
  return minutes > 0 && !Number.isNaN(end) ? end : undefined
}

/** Tells every second how much time is left, and once that there is none. Answers how to stop it. */
export function countDown(view: View, end: number, show: (minutes: string, seconds: string) => void, over: () => void) {
  let isStopped = false
  const stop = () => {
    isStopped = true
    clearInterval(timer)
  }
  function tick() {
    if (isStopped) return
    const left = timeLeft(end)
    if (left) return show(...left)
    stop()
    over()
  }
  const timer = setInterval(tick, 1000)
  view.atEnd(stop)
  tick()
  return stop
}
