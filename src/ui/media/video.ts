const youtubeId =
  /(?:youtu\.be\/|youtube\.com\/(?:embed\/|v\/|watch\?(?:[^#\s]*&)?v=))([^"&?/\s]{11})/i

/** The preview of a YouTube video. Other videos have none. */
export function videoPreview(link: string): string | undefined {
  const id = youtubeId.exec(link)?.[1]
  return id && `https://img.youtube.com/vi/${id}/0.jpg`
}
const players: [page: RegExp, player: string][] = [
  [
    /\/\/(?:www\.|m\.)?(?:youtube\.com|youtu\.be)\/(?:watch\?(?:[^#\s]*&)?v=|embed\/|shorts\/|live\/)?(?!watch\b)([\w-]+)/i,
    'https://www.youtube.com/embed/',
  ],
  [/\/\/(?:www\.|player\.)?vimeo\.com\/(?:video\/)?([\w-]+)/i, 'https://player.vimeo.com/video/'],
]

/** The player's address for a YouTube or Vimeo link; undefined for any other. */
export function videoEmbedAddress(link: string): string | undefined {
  for (const [page, player] of players) {
    const id = page.exec(link)?.[1]
    if (id) return player + id
  }
  return undefined
}

/** Other addresses, as `javascript:`, are unsafe in a link. */
export const isWebAddress = (address: string) => /^(https?:)?\/\//i.test(address)
