const loopback = /^(localhost|[\w-]+\.localhost|127(\.\d{1,3}){3}|\[::1\])(:\d+)?$/i

/** A stand-in portal on this machine. */
export const isLoopback = (host: string) => loopback.test(host)

/** The portal's address by its host: https, but http for a stand-in on this machine. */
export function portalAddress(host: string): string {
  return `${isLoopback(host) ? 'http' : 'https'}://${host}`
}
