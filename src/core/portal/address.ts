const loopback = /^(localhost|[\w-]+\.localhost|127(\.\d{1,3}){3}|\[::1\])(:\d+)?$/i

/** A mock portal on this machine. */
export const isLoopback = (host: string) => loopback.test(host)

/** By http a token would travel in the clear, and browsers hold back what the app wants to show. */
function safeAddress(address: string): string {
  const host = /^http:\/\/([^/]+)/i.exec(address)?.[1]
  return host && !isLoopback(host) ? address.replace(/^http:/i, 'https:') : address
}

/** As a portal names itself: behind a proxy it may believe that it is called by http. */
export const namedAddress = (address: string) => safeAddress(address.replace(/\/+$/, ''))

/** Of a picture, a player or a document that the app shows; "//host/x" would take the app's own scheme. */
export const mediaAddress = (address: string) => safeAddress(address.replace(/^\/\//, 'https://'))

/** The portal's address by its host: https, but http for a mock portal on this machine. */
export function portalAddress(host: string): string {
  return `${isLoopback(host) ? 'http' : 'https'}://${host}`
}

/** Whether an address is the portal's: under the host chosen at sign-in or the one that it names itself. */
export function isPortalUrl(
  url: URL,
  { name, baseUrl }: { name: string; baseUrl: string },
): boolean {
  const hosts = [name.toLowerCase(), baseUrl && new URL(baseUrl).host]
  return hosts.includes(url.host) || hosts.includes(url.hostname)
}
