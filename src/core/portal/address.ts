const loopback = /^(localhost|[\w-]+\.localhost|127(\.\d{1,3}){3}|\[::1\])(:\d+)?$/i

/** A stand-in portal on this machine. */
export const isLoopback = (host: string) => loopback.test(host)

/** A portal behind a proxy may believe that it is called by http; the token would travel in the clear. */
export function safeAddress(address: string): string {
  const host = /^http:\/\/([^/]+)/i.exec(address)?.[1]
  return host && !isLoopback(host) ? address.replace(/^http:/i, 'https:') : address
}

/** The portal's address by its host: https, but http for a stand-in on this machine. */
export function portalAddress(host: string): string {
  return `${isLoopback(host) ? 'http' : 'https'}://${host}`
}
