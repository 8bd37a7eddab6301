const loopback = /^(localhost|[\w-]+\.localhost|127(\.\d{1,3}){3}|\[::1\])(:\d+)?$/i

/** The portal's address by its host: https, but http for a stand-in on this machine. */
export function portalAddress(host: string): string {
  return `${loopback.test(host) ? 'http' : 'https'}://${host}`
}
