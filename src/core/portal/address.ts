const loopback = /^(localhost|[\w-]+\.localhost|127(\.\d{1,3}){3}|\[::1\])(:\d+)?$/i

/** Whether a host is this machine, with a mock portal. */
export const isLoopback = (host: string) => loopback.test(host)

/** Uses https: over http the token could be read, and browsers block mixed content. */
function safeAddress(address: string): string {
  const host = /^http:\/\/([^/]+)/i.exec(address)?.[1]
  return host && !isLoopback(host) ? address.replace(/^http:/i, 'https:') : address
}

/** The address that a portal gives for itself. Behind a proxy it may wrongly say http. */
export const namedAddress = (address: string) => safeAddress(address.replace(/\/+$/, ''))

/** The address of a picture, player or document. "//host/x" would get the app's own scheme. */
export const mediaAddress = (address: string) => safeAddress(address.replace(/^\/\//, 'https://'))

/** The address of a portal by its host. */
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
