import { isWebAddress } from '@/ui/media/video'

/**
 * The address of a person in a social network, given the network's host. People type a user name, a phone number
 * or the profile's address, often without "https://".
 */
export function socialAddress(host: string, typed: string): string {
  if (isWebAddress(typed)) return typed
  if (/^([\w-]+\.)+[a-z]{2,}\//i.test(typed)) return `https://${typed}`
  if (!/^[+\d\s()-]+$/.test(typed)) return `https://${host}/${typed.replace(/^@/, '')}`
  // Russians begin their mobile numbers with 8 instead of +7.
  const number = typed.replace(/^8(?=\D*9)/, '7').replaceAll(/\D/g, '')
  // Telegram takes a number without a plus for a user name.
  return `https://${host}/${host === 't.me' ? '+' : ''}${number}`
}
