import { isWebAddress } from '@/core/messages/videos'
import type { User } from '@/core/session/user-record'

interface Network {
  field: keyof User & string
  name: string
  /** Where its pages about people begin. */
  address: string
  /** A few letters on the network's colour. */
  sign: string
  color: string
}

/** Public pages of people by their names there. */
const networks: Network[] = [
  { field: 'socialFb', name: 'Facebook', address: 'www.facebook.com', sign: 'f', color: '#1468d8' },
  { field: 'socialOk', name: 'Одноклассники', address: 'ok.ru', sign: 'ok', color: '#b85a00' },
  { field: 'socialVk', name: 'ВКонтакте', address: 'vk.com', sign: 'vk', color: '#0765cf' },
  {
    field: 'socialIg',
    name: 'Instagram',
    address: 'www.instagram.com',
    sign: 'ig',
    color: '#c13584',
  },
  { field: 'socialWa', name: 'WhatsApp', address: 'wa.me', sign: 'wa', color: '#0b7d4e' },
  { field: 'socialTg', name: 'Telegram', address: 't.me', sign: 'tg', color: '#1a76a8' },
  { field: 'socialSk', name: 'Skype', address: 'web.skype.com', sign: 's', color: '#0078a8' },
  { field: 'socialTw', name: 'Twitter', address: 'twitter.com', sign: 'tw', color: '#272d37' },
]

/** Where a person can be found, in the order of the networks. Some write the whole address. */
export function socialNetworks(user: User) {
  return networks.flatMap(({ field, address, ...network }) => {
    const value = String(user[field] ?? '').trim()
    if (!value) return []
    return { ...network, value, url: isWebAddress(value) ? value : `https://${address}/${value}` }
  })
}
