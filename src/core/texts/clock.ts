import { ref } from 'vue'

/** Changes when the app comes to the front, to update relative times ("2 hours ago") and visible lists. */
export const clock = ref(0)
export const refreshTimes = () => void (clock.value += 1)

/** The portal's time zone, for days and for times without a zone. */
export let portalZone = (): string | undefined => undefined
export function setPortalZone(zone: typeof portalZone): void {
  portalZone = zone
}
