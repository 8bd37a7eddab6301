import { onScopeDispose, readonly, ref, toValue, watch, type MaybeRefOrGetter, type Ref } from 'vue'

interface Countdown {
  /** In milliseconds, as `Date.now()` gives them. Without a moment nothing is counted. */
  until: MaybeRefOrGetter<number | undefined>
  /** Every new value, the last one included. */
  onTick?: (seconds: number) => void
  /** Once for each moment; at once for one that is over. */
  onEnd?: () => void
}

/**
 * The seconds left until a moment, by the wall clock: right again at once after the phone has slept or
 * the app was behind others. A new moment is followed. It runs as long as its component or scope. From
 * the portal's "seconds left" a store makes the moment when the answer comes.
 */
export function useCountdown({ until, onTick, onEnd }: Countdown): Readonly<Ref<number>> {
  const seconds = ref(0)
  let timer: ReturnType<typeof setTimeout> | undefined
  let isRunning = false

  const timeLeft = () => Math.max(0, (toValue(until) ?? 0) - Date.now())

  function tick() {
    if (!isRunning) return
    clearTimeout(timer)
    const left = timeLeft()
    const now = Math.ceil(left / 1000)
    if (now !== seconds.value) {
      seconds.value = now
      onTick?.(now)
    }
    // To the next full second, so that no delay adds up.
    if (left > 0) timer = setTimeout(tick, left % 1000 || 1000)
    else end()
  }

  function stop() {
    isRunning = false
    clearTimeout(timer)
  }
  function end() {
    stop()
    onEnd?.()
  }

  watch(
    () => toValue(until),
    (moment) => {
      stop()
      seconds.value = Math.ceil(timeLeft() / 1000)
      isRunning = moment !== undefined
      tick()
    },
    { immediate: true, flush: 'sync' },
  )
  document.addEventListener('visibilitychange', tick)
  onScopeDispose(() => {
    stop()
    document.removeEventListener('visibilitychange', tick)
  })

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
