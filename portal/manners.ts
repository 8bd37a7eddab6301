const names = (text: string) => new Set(text.trim().split(/\s+/))

const lists = names(`
  items categories childrens tags links filters tabs members teams materials questions images files
  gallery blocks users rounds students polls banners discuss widgets`)
const numbers = names(`
  count score percent price totalPrice quantity points maxPoints questionsTotal questionsCompleted
  membersCount currentPage totalPages totalRecords timeAvailableFrom timeAvailableTo
  secondsLeft secondsTotal remains`)
const texts = names('summary description post label text')
const flags = names(`
  deleted online writable deletable modified complained subscribed active publicationDateHasCome canEdit
  canCreate isUserCommunityMember hasBeenViewed hasBeenViewedContent inRisk isBlockedByApprove answered
  submitted dont_know correct multiple selected hasIncompleteMaterial completionIsAvailable
  containsNewMaterial scoreDisabled canSubmit canCleanup`)

/** A list that was filtered on the way keeps its gaps, and is written as a record then. */
const withGaps = (list: unknown[]) =>
  Object.fromEntries(list.map((one, i) => [i === 0 ? 0 : i + 1, one]))

/**
 * The same answer in the manners of real portals, whose versions differ: some lists are numbered, some
 * numbers are text, yes and no are 1 and 0, and some fields are null where they are empty.
 */
export function inOwnManner(value: unknown, name = ''): unknown {
  if (Array.isArray(value)) {
    const list = value.map((one) => inOwnManner(one))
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

/** How a portal hands out its lists: it promises neither an order nor full pages. */
export type ListManner = 'reversed' | 'short'
