import { language, type Language } from './language'

/** The index of the form for a count in a plural text ("none|one|few|many"). */
export function pluralForm(language: Language, count: number, forms: number): number {
  if (language !== 'ru') {
    const n = Math.abs(count)
    if (forms === 2) return n === 1 ? 0 : 1
    return n === 0 || n === 1 ? n : 2
  }
  if (count === 0) return 0
  // 1,5 балла
  if (!Number.isInteger(count)) return 2
  const teen = count % 100 > 10 && count % 100 < 20
  if (!teen && count % 10 === 1) return 1
  if (forms < 4) return 2
  return !teen && count % 10 >= 2 && count % 10 <= 4 ? 2 : 3
}

/** The form of a word for a count, of [one, few, many]: 1 балл, 2 балла, 5 баллов. */
export function wordDeclension(count: number, forms: readonly string[]): string {
  const [one = '', few = '', many = ''] = forms
  if (language.value === 'en') return count === 1 ? one : many
  if (!Number.isInteger(count)) return few
  const lastTwo = count % 100
  if (lastTwo >= 5 && lastTwo <= 19) return many
  const last = count % 10
  if (last === 1) return one
  return last >= 2 && last <= 4 ? few : many
}
