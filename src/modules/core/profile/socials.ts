import type { IconName } from '@/icons/icons'
import type { User } from '@/core/session/user-record'
import { socialAddress } from '@/ui/people/social-address'

interface Network {
  field: keyof User & string
  name: string
  /** Start of its profiles' addresses. */
  address: string
  icon: IconName
  /** Background of the icon. */
  color: string
}

/** Social networks with public profiles. */
const networks: Network[] = [
  {
    field: 'socialFb',
    name: 'Facebook',
    address: 'www.facebook.com',
    icon: 'facebook',
    color: '#1468d8',
  },
  {
    field: 'socialOk',
    name: 'Одноклассники',
    address: 'ok.ru',
    icon: 'odnoklassniki',
    color: '#b85a00',
  },
  { field: 'socialVk', name: 'ВКонтакте', address: 'vk.com', icon: 'vk', color: '#0765cf' },
  {
    field: 'socialIg',
    name: 'Instagram',
    address: 'www.instagram.com',
    icon: 'instagram',
    color: '#c13584',
  },
  { field: 'socialWa', name: 'WhatsApp', address: 'wa.me', icon: 'whatsapp', color: '#0b7d4e' },
  { field: 'socialTg', name: 'Telegram', address: 't.me', icon: 'telegram', color: '#1a76a8' },
  { field: 'socialSk', name: 'Skype', address: 'web.skype.com', icon: 'skype', color: '#0078a8' },
  { field: 'socialTw', name: 'Twitter', address: 'twitter.com', icon: 'twitter', color: '#272d37' },
]

/** Links to a person's social networks. */
export function socialNetworks(user: User) {
  return networks.flatMap(({ field, address, ...network }) => {
    const value = String(user[field] ?? '').trim()
    if (!value) return []
    return { ...network, value, url: socialAddress(address, value) }
  })
}
