const names = (text: string) => new Set(text.trim().split(/\s+/))

const lists = names(`
  items categories childrens tags links filters tabs members teams materials questions images files
  gallery blocks users rounds students polls banners discuss widgets templates`)
const numbers = names(`
  count score percent price totalPrice quantity points maxPoints questionsTotal questionsCompleted
  membersCount currentPage totalPages totalRecords timeAvailableFrom timeAvailableTo
  secondsLeft secondsTotal remains maxEvaluators`)
const texts = names('summary description post label text')
const flags = names(`
  deleted online writable deletable modified complained subscribed active publicationDateHasCome canEdit
  canCreate isUserCommunityMember hasBeenViewed hasBeenViewedContent inRisk isBlockedByApprove answered
  submitted notice push email dont_know correct multiple selected hasIncompleteMaterial completionIsAvailable
  containsNewMaterial scoreDisabled canSubmit canCleanup`)

/** A list that was filtered on the way keeps its gaps, and is written as a record then. */
const withGaps = (list: unknown[]) =>
  Object.fromEntries(list.map((one, i) => [i === 0 ? 0 : i + 1, one]))

const withTextId = (row: unknown) =>
  typeof row === 'object' && row !== null && 'id' in row && typeof row.id === 'number'
    ? { ...row, id: String(row.id) }
    : row

/**
 * The same answer in the manners of real portals, whose versions differ: some lists are numbered, some
 * numbers are text, yes and no are 1 and 0, and some fields are null where they are empty. The id of a
 * record is a text where it stands in a list.
 */
export function inOwnManner(value: unknown, name = ''): unknown {
  if (Array.isArray(value)) {
    const list = value.map((one) => inOwnManner(withTextId(one)))
    if (!lists.has(name)) return list
    return list.length > 0 ? withGaps(list) : null
  }
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(
      Object.entries(value).map(([key, one]) => [key, inOwnManner(one, key)]),
    )
  }
  if (numbers.has(name) && typeof value === 'number') return String(value)
  if (flags.has(name) && typeof value === 'boolean') {
    const sign = Number(value)
    return name.length % 2 > 0 ? sign : String(sign)
  }
  return texts.has(name) && value === '' ? null : value
}

const isEmpty = (value: unknown) =>
  value === null || value === '' || (Array.isArray(value) && value.length === 0)

/** The same answer of a portal that leaves out whatever is empty. */
export function withoutEmpty(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(withoutEmpty)
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(
    Object.entries(value).flatMap(([key, one]) => (isEmpty(one) ? [] : [[key, withoutEmpty(one)]])),
  )
}

/** What a portal hands out: it promises neither an order nor full pages of lists, nor fields that are empty. */
export type ListManner = 'reversed' | 'short' | 'lean'
