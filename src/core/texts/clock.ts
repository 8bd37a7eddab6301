import { ref } from 'vue'

/**
 * Turns when the app comes to the front: texts that tell a time by its distance from now are written
 * anew, and lists in view are brought up to date.
 */
export const clock = ref(0)
export const turnClock = () => void (clock.value += 1)

/** Where the portal stands. Its days, and its times that name no zone, are meant there. */
export let portalZone = (): string | undefined => undefined
export function setPortalZone(zone: typeof portalZone): void {
  portalZone = zone
}
