import { Failure } from '@/core/failure'

/** What the portal's fields are wherever they stand; names that mean several things aren't here. */
const names = {
  list: `
    items categories childrens tags questions links filters tabs members teams materials idle
    sessions scoreTypes hints markers options images videos files gallery contentList
    departments developmentPlanGoals developmentPlanBlocks developmentPlanActions blocks assessments
    rating permissions requiredQuests rounds slides students starHistories periodList keyResults actual users
    answerOptions widgets banners polls discuss news mentors responsibles
    questionProgresses inspectors templates badges smiles`,
  /** No list says something else than an empty one; some of these may be a record, too. */
  arrayOrRecord: 'history comments subZones ratingModes starNominations postCategories subscribeCategories',
  /** To choose from; what was answered has the same name and may stand by the ids of the questions. */
  options: 'answers',
  texts: 'texts',
  /** What only some have. */
  record: `
    quiz scorm lesson prev next session meeting materialReviewProgress head file rulesFile userStatus
    opponentStatus currentUserRating`,
  text: `
    title name text summary firstName lastName label message description post type model link url`,
  /** Null isn't an empty one: a portal that says nothing of its bot keeps it. */
  nullableString: 'telegram whatsapp',
  /** An empty one is 0. */
  count: `
    count karma membersCount childsTeamCount questionsAnswered questionsTotal questionsCompleted questionNumber
    stageNumber materialNumber inProgress notStarted countAwardedPlaces photoCount totalCount
    inWorkAmount inModificationAmount
    currentPage totalPages totalRecords`,
  /** Without one it isn't known or isn't limited, which 0 wouldn't tell. */
  nullableNumber: `
    score scoreFull scoreTotal scoreInTime scoreThreshold percent timer limit gameLimit price totalPrice
    quantity cartQuantity gender timeAvailableFrom timeAvailableTo secondsLeft secondsTotal remains points
    maxPoint maxPoints scaleQuestionMinValue scaleQuestionMaxValue free attempt attempts attemptsTotal
    questionsCorrect questionsError gameLimitTotal dayScoreLimit todayScoredSessionsLeft awardedScore
    maxEvaluators totalValue progress total changed completed max vote new inRisk`,
  /** Beside `isOpen`, `hasRules` and `canEdit`; null: it isn't known, or not offered. */
  flag: `
    accepted active agreement anonymous anonymously answered attention available backToLogin blackout
    cartAvailable checked commented complained completionIsAvailable congratulate containsNewMaterial
    correct currentUserIdAdmin deletable deleted disabled dont_know draft editable expired favorite
    havePinAccess havePosts lockDownload locked mandatoryMaterialReview mandatorySurvey mark messenger
    modified multiple no_data online passwordVerificationRequired pdfDownloadAvailable pinned priceChanged
    profileField publicationDateHasCome quantityChanged read required result review scoreDisabled selected
    showInMenu showPasswordModal started submitted subscribed valid withComment withIssues withSurvey
    writable`,
}
type Kind = keyof typeof names
const kinds = new Map(
  Object.entries(names).flatMap(([kind, list]) =>
    list
      .trim()
      .split(/\s+/)
      .map((name) => [name, kind as Kind]),
  ),
)

const asksYesOrNo = /^(is|has|can)[A-Z]/
const namesRecord = /^ids?$|[a-z]Ids?$|_ids?$/
function kindOf(name: string): Kind | 'id' | undefined {
  const kind = kinds.get(name)
  if (kind) return kind
  return namesRecord.test(name) ? 'id' : asksYesOrNo.test(name) ? 'flag' : undefined
}

/** An empty record is written as an empty list. */
const isNothing = (value: unknown) => value === null || (Array.isArray(value) && value.length === 0)

/** Whatever isn't told by digits alone, as "85%", stays what it is. */
const readNumber = (value: unknown) =>
  typeof value === 'string' && /^-?\d+(\.\d+)?$/.test(value) ? Number(value) : value

/** A list with gaps is written as a record whose keys are numbers. */
function readList(value: unknown): unknown {
  if (value === null || value === '') return []
  if (Array.isArray(value)) {
    const ofLists = value.some((row) => Array.isArray(row) && row.length > 0)
    return value.filter((row) => (ofLists ? row !== null : !isNothing(row)))
  }
  if (typeof value !== 'object') return value
  const isNumbered = Object.keys(value).every((key) => /^\d+$/.test(key))
  return isNumbered ? readList(Object.values(value)) : value
}

/** Yes and no may come as numbers or texts, of which "0" would read as yes. */
const flags = new Map<unknown, boolean>([
  ...[1, '1', 'true'].map((yes) => [yes, true] as const),
  ...[0, '0', 'false', ''].map((no) => [no, false] as const),
])
const readFlag = (value: unknown) => flags.get(value) ?? value

/** The same record may have a number in one answer and a text in the next. */
export const readId = <Value>(value: Value): Value | number =>
  typeof value === 'string' && /^(0|[1-9]\d{0,14})$/.test(value) ? Number(value) : value
/** One or several. */
const readIds = (value: unknown) => (Array.isArray(value) ? value.map(readId) : readId(value))

const readText = (value: unknown) => (typeof value === 'number' ? String(value) : value)

/** Some records count what others only say yes or no to, as `new`. */
const readNullableNumber = (value: unknown) =>
  value === 'true' || value === 'false' ? readFlag(value) : readNumber(value)

const hasId = (value: unknown) => typeof value === 'object' && value !== null && 'id' in value

const read: Record<Kind | 'id', (value: unknown) => unknown> = {
  id: readIds,
  list: readList,
  arrayOrRecord: (value) => value && readList(value),
  options: (value) =>
    Array.isArray(value) || Object.values(value ?? {}).some(hasId)
      ? readIds(readList(value))
      : value,
  texts: (value) => toArray(value as unknown[]).map(read.text),
  record: (value) => (isNothing(value) ? null : value),
  text: (value) => (isNothing(value) ? '' : readText(value)),
  nullableString: readText,
  count: (value) => (isNothing(value) || value === '' ? 0 : readNumber(value)),
  nullableNumber: readNullableNumber,
  flag: readFlag,
}

/**
 * Portals of other versions leave out what is empty, number their lists and write numbers and ids as text.
 * Here, where every answer comes in, a field becomes what its name promises.
 */
export function normalizeAnswer<Answer>(answer: Answer): Answer {
  if (typeof answer !== 'object' || answer === null) return answer
  const record = answer as Record<string, unknown>
  for (const name in record) {
    const kind = kindOf(name)
    if (kind) record[name] = read[kind](record[name])
    normalizeAnswer(record[name])
  }
  return answer
}

type Example<Sent> = Sent extends object ? { [Name in keyof Sent]?: Example<Sent[Name]> } : Sent

/**
 * What the portal sent, in the form of an example: a list, record, text or number where that has one.
 * An example of null takes whatever isn't empty. A yes that the portal leaves out stays one, with null it is
 * a no.
 */
export function coerceTo<Sent>(example: Example<Sent>, value: Sent): Sent
export function coerceTo(example: unknown, value: unknown): unknown {
  if (example === null || example === undefined) return isNothing(value ?? null) ? example : value
  if (value === undefined) return example
  if (typeof example === 'boolean') return !isNothing(value) && Boolean(readFlag(value))
  if (isNothing(value)) return example
  if (Array.isArray(example)) return readList(value)
  if (typeof example === 'string') return readText(value)
  if (typeof example === 'number') return readNumber(value)
  if (typeof value !== 'object') return example
  return { ...value, ...coerceFields(example, value) }
}

const coerceFields = (example: object, value: object | null) =>
  Object.fromEntries(
    Object.entries(example).map(([name, one]) => {
      const field = (value as Record<string, unknown>)[name]
      return [name, kindOf(name) === 'id' ? (readIds(field) ?? one) : coerceTo(one, field)]
    }),
  )

/** A list whatever came in its place, its rows in the form of an example. */
export function toArray<Item>(
  sent: readonly Item[] | null | undefined,
  example?: Example<Item>,
): Item[] {
  const rows = readList(sent ?? null)
  if (!Array.isArray(rows)) return []
  return example ? rows.map((row) => coerceTo(example, row)) : rows
}

/**
 * The record that a write is answered with; a portal may have taken the write and send none. Under the
 * name of a text, as `post` or `message`, none is an empty one.
 */
export const recordIn = <Sent>(sent: Sent | null | undefined): Sent | undefined =>
  isNothing(sent ?? null) || sent === '' ? undefined : sent!

/** The same for whoever can't do without it. */
export function assertRecord<Sent>(sent: Sent | null | undefined): Sent {
  const record = recordIn(sent)
  if (record === undefined) throw new Failure('An answer without its record')
  return record
}

/** Some calls wrap their record in a field `data`, others answer with the record itself. */
export function unwrap<T>(body: { data?: T } | T): T {
  const { data } = body as { data?: T }
  return data ?? (body as T)
}

/** A record that was asked for by its id may lack its own; without any record the call has failed. */
export function withId<Sent extends { id?: string | number | null }>(
  record: Sent,
  requestedId: string | number,
) {
  const { id } = assertRecord(record)
  return { ...record, id: id ?? requestedId }
}
