import { onScopeDispose, readonly, ref, toValue, watch, type MaybeRefOrGetter, type Ref } from 'vue'

interface Countdown {
  /** In milliseconds, as `Date.now()`. Undefined stops the countdown. */
  until: MaybeRefOrGetter<number | undefined>
  /** Called for every new value, including the last. */
  onTick?: (seconds: number) => void
  /** Called once for each time, at once if that is over. */
  onEnd?: () => void
}

/**
 * The seconds left until a time, by the wall clock, so that it is right after the phone has slept. `until` may
 * change. Runs as long as its component or scope. If the portal sends "seconds left", the store computes the
 * time when the answer arrives.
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
    // Waits for the next full second, so that delays don't add up.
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
 * Formats a duration by hours (HH, H), minutes (mm, m) and seconds (ss, s). The largest unit of the format may
 * exceed its usual range: 25 hours are 25:00:00, in "mm:ss" an hour is 60:00.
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
