import { deviceLanguage } from '@/core/phone/app'
import type { Language } from '@/core/texts'
import { useLocaleStore } from '@/core/texts/locale'

const russianSpeaking = ['az', 'hy', 'be', 'kk', 'ky', 'md', 'ru', 'tg']
let isGuessed = false

/** Sets the phone's language before a portal is chosen. Once only, so that the user can change it. */
export async function guessLanguage(): Promise<void> {
  if (isGuessed) return
  isGuessed = true
  const code = await deviceLanguage()
  const guess: Language = russianSpeaking.includes(code) ? 'ru' : code === 'uz' ? 'uz' : 'en'
  await useLocaleStore().setLocale(guess)
}
