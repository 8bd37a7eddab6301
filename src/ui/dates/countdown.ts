import { onScopeDispose, readonly, ref, type Ref } from 'vue'

interface Countdown {
  /** The clock goes from here … */
  from: number
  /** … to here, in seconds, up or down. */
  to: number
  /** Every new value, the last one included. */
  onTick?: (seconds: number) => void
  onEnd?: () => void
}

/**
 * Seconds by the wall clock: right again at once after the phone has slept or the app was behind
 * others. It runs until its end or until the component goes.
 */
export function useCountdown({ from, to, onTick, onEnd }: Countdown): Readonly<Ref<number>> {
  const seconds = ref(from)
  const length = Math.abs(to - from)
  const began = Date.now()
  let timer: ReturnType<typeof setTimeout> | undefined

  function tick() {
    const passed = Math.min(length, Math.floor((Date.now() - began) / 1000))
    const now = to < from ? from - passed : from + passed
    if (now !== seconds.value) {
      seconds.value = now
      onTick?.(now)
    }
    if (passed >= length) end()
    else next()
  }

  /** To the next full second, so that no delay adds up. */
  function next() {
    clearTimeout(timer)
    timer = setTimeout(tick, 1000 - ((Date.now() - began) % 1000))
  }

  function stop() {
    clearTimeout(timer)
    document.removeEventListener('visibilitychange', tick)
  }
  function end() {
    stop()
    onEnd?.()
  }

  document.addEventListener('visibilitychange', tick)
  onScopeDispose(stop)
  if (length > 0) next()
  else end()

  return readonly(seconds)
}

const units: [letter: string, seconds: number][] = [
  ['H', 3600],
  ['m', 60],
  ['s', 1],
]

/**
 * A length of time in hours (HH, H), minutes (mm, m) and seconds (ss, s). The greatest unit of the
 * format takes all that is left: 25 hours are 25:00:00, in "mm:ss" an hour is 60:00.
 */
export function formatSeconds(seconds: number, format: string): string {
  let rest = Math.max(0, Math.floor(seconds))
  return units.reduce((text, [letter, size]) => {
    const place = new RegExp(`${letter}+`)
    const letters = place.exec(text)?.[0]
    if (!letters) return text
    const count = Math.floor(rest / size)
    rest %= size
    return text.replace(place, String(count).padStart(letters.length, '0'))
  }, format)
}
