/** The link to the portal's bot in Telegram, with the portal's host. */
export function botLink(bot: string, portal: string): string {
  // `btoa` takes Latin letters only, hosts may have others.
  const bytes = new TextEncoder().encode(portal)
  const start = btoa(String.fromCharCode(...bytes))
  return `https://t.me/${encodeURIComponent(bot)}?start=${encodeURIComponent(start)}`
}
