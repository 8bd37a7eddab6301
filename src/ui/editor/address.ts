import { videoEmbedAddress } from '@/ui/media/video'

/** Completes a typed address, as "example.com" or an e-mail address. */
export function linkAddress(typed: string): string {
  const text = typed.trim()
  if (/^[^\s@/]+@[^\s@/]+\.\w+$/.test(text)) return `mailto:${text}`
  return /^(https?:|ftp:|mailto:|tel:|[/#])/i.test(text) ? text : `https://${text}`
}

const rutube = /\/\/rutube\.ru\/(?:video|play\/embed)\/(\w+)/i

/** HTML of a video: the video site's player or the file. */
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
