import { videoEmbedAddress } from '@/ui/media/video'

/** What people type for an address, as one that opens. */
export function linkAddress(typed: string): string {
  const text = typed.trim()
  if (/^[^\s@/]+@[^\s@/]+\.\w+$/.test(text)) return `mailto:${text}`
  return /^(https?:|ftp:|mailto:|tel:|[/#])/i.test(text) ? text : `https://${text}`
}

const rutube = /\/\/rutube\.ru\/(?:video|play\/embed)\/(\w+)/i

/** A video in a text: the player of the site it is on, or the file itself. */
export function videoHtml(typed: string): string {
  const address = linkAddress(typed)
  const rutubeId = rutube.exec(address)?.[1]
  const player =
    videoEmbedAddress(address) ?? (rutubeId && `https://rutube.ru/play/embed/${rutubeId}`)
  const holder = document.createElement('div')
  const video = document.createElement(player ? 'iframe' : 'video')
  video.setAttribute('src', player ?? address)
  video.setAttribute(player ? 'allowfullscreen' : 'controls', '')
  holder.append(video)
  return holder.innerHTML
}
