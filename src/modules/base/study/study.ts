import type { Id } from '@/core/store/entities'
import { language, t } from '@/core/texts'
import { emptyList, type Paged } from '@/patterns/lists/paged'

/** A remark about an item. `data` contains its number as the only value. */
export interface StudyHint {
  name: string
  data?: Record<string, unknown> | null
}

/** A material, plan or quest. */
export interface StudyItem {
  id: Id
  /** "plan", "quest", "lesson", "scorm", "test" or "dialog". */
  type: string
  title: string
  status?: string
  markers?: string[]
  hints?: StudyHint[]
  labels?: { score?: number }[]
  imageFile?: { id: Id; name: string } | null
  image?: string | null
  /** Seconds since midnight. */
  timeAvailableFrom?: number
  timeAvailableTo?: number
  /** Unix seconds, as a number or as text. */
  deadline?: number | string | null
  expired?: boolean
  /** An attempt is being reviewed. */
  review?: boolean
  percent?: number | null
  data?: { requiredQuests?: { id: Id; title: string }[] } | null
}

/** A row of a list. A lesson and a test may have the same id, so the row's id contains the type. */
export interface StudyRow {
  id: string
  item: StudyItem
}

interface StudyFilterOption {
  id: Id
  text: string
  selected: boolean
}

export interface StudyFilter {
  /** "category" allows several options, "required" one. */
  name: string
  label?: string
  options: StudyFilterOption[]
  /** The options that the portal has applied. */
  value?: unknown
}
type StudyFilters = Partial<Record<string, StudyFilter>>

/** A tab of the page. */
export interface StudyCategory {
  id: string
  title: string
  new?: boolean
  /** The current items. `list` contains all. */
  actual: StudyItem[]
  list: Paged<StudyRow>
  filters?: StudyFilters
  /** The options chosen by the user, as parameters of the category's requests. */
  chosen?: { category?: Id[]; required?: Id }
}

export const newCategory = (id: string): StudyCategory => ({
  id,
  title: '',
  actual: [],
  list: emptyList(),
})

export function chosenOptions({ category, required }: StudyFilters): StudyCategory['chosen'] {
  const ids = (filter: StudyFilter) =>
    filter.options.filter(({ selected }) => selected).map(({ id }) => id)
  return {
    ...(category && { category: ids(category) }),
    ...(required && { required: ids(required)[0] ?? '' }),
  }
}

export function isFiltered({ filters = {} }: StudyCategory): boolean {
  return Object.values(filters).some((filter) => {
    const value = filter?.value
    return Array.isArray(value) ? value.length > 0 : Boolean(value ?? '')
  })
}

const text = 'study.components.qv-study-card'

/** The caption of each type, the status of completed items, and the module with their page. */
const kinds: Partial<Record<string, { caption: string; done: string; page: string }>> = {
  lesson: { caption: `${text}-lesson.marker_name`, done: 'success', page: 'lesson' },
  scorm: { caption: `${text}-lesson.marker_name_scorm`, done: 'success', page: 'lesson' },
  test: { caption: `${text}-test.marker_name`, done: 'success', page: 'test' },
  plan: { caption: `${text}-plan.marker_name`, done: 'completed', page: 'plan' },
  quest: { caption: `${text}-quest.marker_name`, done: 'completed', page: 'quest' },
  dialog: { caption: `${text}-dialog.marker_name`, done: 'success', page: 'dialog' },
}
export const kindOf = ({ type }: StudyItem) => kinds[type]
export const isDone = (item: StudyItem) => item.status === kindOf(item)?.done

/** Uses the plural rules of the language: "21 вопрос", but "21 questions". */
function countWord(key: string, count: number): string {
  const form = new Intl.PluralRules(language.value).select(count)
  const name = form === 'one' ? 'singular' : form === 'few' ? 'couple' : 'plural'
  return t(`${text}-test.${key}.${name}`)
}

/** The remarks at the bottom of a card. */
export function remarksOf(item: StudyItem): string[] {
  const { type, hints = [] } = item
  const has = (name: string) => hints.some((hint) => hint.name === name)
  if (type === 'dialog') return isDone(item) ? [t(`${text}-dialog.progress_done`)] : []
  if (type === 'lesson' || type === 'scorm') {
    if (isDone(item)) return [t(`${text}-lesson.progress_done`)]
    if (has('scorm_not_completed')) return [t(`${text}-lesson.not_passed_scorm`)]
    return has('verification_question') ? [t(`${text}-lesson.security_question`)] : []
  }
  if (type !== 'test') return []
  const remark = (name: string, toText: (count: number) => string) =>
    hints
      .filter((hint) => hint.name === name)
      .map(({ data }) => toText(Number(Object.values(data ?? {})[0] ?? 0)))
  const attempts = (count: number) => `${count} ${countWord('test_attempts_attempt', count)}`
  return [
    ...(isDone(item) ? [t(`${text}-test.progress_done`)] : []),
    ...remark('questions_count', (n) => `${n} ${countWord('test_consists_of_questions', n)}`),
    ...remark('attempts_count', attempts),
    ...remark('attempts_left', (n) => `${countWord('test_stayed', n)} ${attempts(n)}`),
  ]
}
