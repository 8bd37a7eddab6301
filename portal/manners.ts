const names = (text: string) => new Set(text.trim().split(/\s+/))

const lists = names(`
  items categories childrens tags links filters tabs members teams materials questions images files
  gallery blocks users rounds students polls banners discuss widgets templates`)
const numbers = names(`
  count score percent price totalPrice quantity points maxPoints questionsTotal questionsCompleted
  membersCount currentPage totalPages totalRecords timeAvailableFrom timeAvailableTo
  secondsLeft secondsTotal remains maxEvaluators`)
const texts = names('summary description post label text')
/** Written as 1 and 0. */
const numberFlags = names(`
  deleted deletable canEdit canCreate isUserCommunityMember hasBeenViewed submitted email dont_know
  correct hasIncompleteMaterial completionIsAvailable containsNewMaterial scoreDisabled canSubmit`)
/** Written as "1" and "0". */
const textFlags = names(`
  online writable modified complained subscribed active publicationDateHasCome hasBeenViewedContent
  inRisk isBlockedByApprove answered notice push multiple selected canCleanup`)

/** Portals write a list with gaps as a record with numbered keys. */
const withGaps = (list: unknown[]) =>
  Object.fromEntries(list.map((one, i) => [i === 0 ? 0 : i + 1, one]))

const withTextId = (row: unknown) =>
  typeof row === 'object' && row !== null && 'id' in row && typeof row.id === 'number'
    ? { ...row, id: String(row.id) }
    : row

/**
 * Writes an answer as real portals of different versions do: lists as numbered records, numbers as text,
 * booleans as 1 and 0, empty texts as null, ids in lists as text.
 */
export function asRealPortal(value: unknown, name = ''): unknown {
  if (Array.isArray(value)) {
    const list = value.map((one) => asRealPortal(withTextId(one)))
    if (!lists.has(name)) return list
    return list.length > 0 ? withGaps(list) : null
  }
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(
      Object.entries(value).map(([key, one]) => [key, asRealPortal(one, key)]),
    )
  }
  if (numbers.has(name) && typeof value === 'number') return String(value)
  if (typeof value === 'boolean') {
    if (numberFlags.has(name)) return Number(value)
    if (textFlags.has(name)) return String(Number(value))
  }
  return texts.has(name) && value === '' ? null : value
}

const isEmpty = (value: unknown) =>
  value === null || value === '' || (Array.isArray(value) && value.length === 0)

/** Leaves out empty fields, as some portals do. */
export function withoutEmpty(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(withoutEmpty)
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(
    Object.entries(value).flatMap(([key, one]) => (isEmpty(one) ? [] : [[key, withoutEmpty(one)]])),
  )
}

const titleName = /(^t|T)itle$|(^n|N)ame$|^(label|post)$/
const mark = (text: string) =>
  text.replace(/[а-яё]/i, (letter) => `<b>&#${letter.codePointAt(0)};</b>`)
/** For names that the app sends back. */
export const withoutMark = (text: string) =>
  text.replace(/<b>&#(\d+);<\/b>/, (_, code) => String.fromCodePoint(Number(code)))

/**
 * Writes a tag and a code into each title and name, as some portals do. Only titles that users typed stay as typed: posts of
 * communities (`contentList`) and those of calls with typed titles.
 */
export function withMarkup(value: unknown, hasTypedTitles: boolean, name = ''): unknown {
  if (Array.isArray(value)) return value.map((one) => withMarkup(one, hasTypedTitles))
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(
      Object.entries(value).map(([key, one]) => [
        key,
        withMarkup(one, hasTypedTitles || key === 'contentList', key),
      ]),
    )
  }
  const isMarked = titleName.test(name) && !(hasTypedTitles && name === 'title')
  return typeof value === 'string' && isMarked ? mark(value) : value
}

/** Marks the people with these names as deleted and leaves out the names, as some portals do. */
export function withDeletedPeople(value: unknown, names: ReadonlySet<string>): unknown {
  if (Array.isArray(value)) return value.map((one) => withDeletedPeople(one, names))
  if (typeof value !== 'object' || value === null) return value
  const record = Object.fromEntries(
    Object.entries(value).map(([key, one]) => [key, withDeletedPeople(one, names)]),
  )
  const { name, firstName, lastName, ...others } = record
  const isPerson = names.has(String(name ?? `${firstName} ${lastName}`))
  return isPerson ? { ...others, deleted: true } : record
}

/**
 * Portals promise no order and no full pages of lists. They may leave out empty fields and the names of deleted
 * people, and write markup into titles.
 */
export type ListManner = 'reversed' | 'short' | 'lean' | 'marked' | 'deleted-people'
