import { deviceLanguage } from '@/core/phone/app'
import type { Language } from '@/core/texts'
import { useLocaleStore } from '@/core/texts/locale'

const russianReaders = ['az', 'hy', 'be', 'kk', 'ky', 'md', 'ru', 'tg']
let isGuessed = false

/** Before a portal is chosen the phone tells the language; whoever chose another one keeps it. */
export async function guessLanguage(): Promise<void> {
  if (isGuessed) return
  isGuessed = true
  const code = await deviceLanguage()
  const guess: Language = russianReaders.includes(code) ? 'ru' : code === 'uz' ? 'uz' : 'en'
  await useLocaleStore().setLocale(guess)
}
