/** The portal's bot in Telegram; it learns which portal the person comes from. */
export function botLink(bot: string, portal: string): string {
  // Hosts may be written in any alphabet, Base64 takes bytes.
  const bytes = new TextEncoder().encode(portal)
  const start = btoa(String.fromCharCode(...bytes))
  return `https://t.me/${encodeURIComponent(bot)}?start=${encodeURIComponent(start)}`
}
