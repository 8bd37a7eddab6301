import { Failure } from '@/core/failure'
import { escapeHtml, titleText } from '@/core/html/text'

/** The types of the portal's fields. A name that has different types in different answers isn't listed. */
const fieldsByType = {
  list: `
    items categories childrens tags questions links filters tabs members teams materials idle
    sessions scoreTypes hints markers options images videos files gallery contentList
    departments developmentPlanGoals developmentPlanBlocks developmentPlanActions blocks assessments
    rating permissions requiredQuests rounds slides students starHistories periodList keyResults actual users
    answerOptions widgets polls discuss news mentors responsibles
    questionProgresses inspectors templates badges smiles`,
  /** Some answers have a record here. Null stays null: it isn't the same as an empty list. */
  arrayOrRecord:
    'history comments subZones ratingModes starNominations postCategories subscribeCategories',
  /** A list of options. The user's own answers, with the same name, may be a record by question id. */
  options: 'answers',
  texts: 'texts',
  /** Null if it is missing. */
  record: `
    quiz scorm lesson prev next session meeting materialReviewProgress head file rulesFile userStatus
    opponentStatus currentUserRating`,
  text: 'text summary message description type model link url',
  /** Plain text, as all names with "title" and "name". Portals send some with tags and codes, as &laquo;. */
  title: 'label post',
  /** Null stays null: the app keeps the value that it knows. */
  nullableString: 'telegram whatsapp',
  /** 0 if it is missing. */
  count: `
    count karma membersCount childsTeamCount questionsAnswered questionsTotal questionsCompleted questionNumber
    stageNumber materialNumber inProgress notStarted countAwardedPlaces photoCount totalCount
    inWorkAmount inModificationAmount
    currentPage totalPages totalRecords`,
  /** Null stays null: it means unknown or unlimited. */
  nullableNumber: `
    score scoreFull scoreTotal scoreInTime scoreThreshold percent timer limit gameLimit price totalPrice
    quantity cartQuantity gender timeAvailableFrom timeAvailableTo secondsLeft secondsTotal remains points
    maxPoint maxPoints scaleQuestionMinValue scaleQuestionMaxValue free attempt attempts attemptsTotal
    questionsCorrect questionsError gameLimitTotal dayScoreLimit todayScoredSessionsLeft awardedScore
    maxEvaluators totalValue progress total changed completed max vote new inRisk`,
  /** As are names with "is", "has" and "can". Null stays null: it means unknown or not offered. */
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
type FieldType = keyof typeof fieldsByType
const listedTypes = new Map(
  Object.entries(fieldsByType).flatMap(([type, names]) =>
    names
      .trim()
      .split(/\s+/)
      .map((name) => [name, type as FieldType]),
  ),
)

const idName = /^ids?$|[a-z]Ids?$|_ids?$/
const flagName = /^(is|has|can)[A-Z]/
const titleName = /(^t|T)itle$|(^n|N)ame$/

function typeOf(name: string): FieldType | 'id' | undefined {
  const listed = listedTypes.get(name)
  if (listed) return listed
  if (idName.test(name)) return 'id'
  if (titleName.test(name)) return 'title'
  return flagName.test(name) ? 'flag' : undefined
}

/** The portal may write an empty record as an empty list. */
const isEmpty = (value: unknown) => value === null || (Array.isArray(value) && value.length === 0)

/** A text that isn't a plain number, as "85%", stays text. */
const readNumber = (value: unknown) =>
  typeof value === 'string' && /^-?\d+(\.\d+)?$/.test(value) ? Number(value) : value

/** The portal writes a list with gaps as a record with numbers as keys. */
function readList(value: unknown): unknown {
  if (value === null || value === '') return []
  if (Array.isArray(value)) {
    const hasLists = value.some((row) => Array.isArray(row) && row.length > 0)
    return value.filter((row) => (hasLists ? row !== null : !isEmpty(row)))
  }
  if (typeof value !== 'object') return value
  const isNumbered = Object.keys(value).every((key) => /^\d+$/.test(key))
  return isNumbered ? readList(Object.values(value)) : value
}

/** Flags may come as numbers or texts. */
const flags = new Map<unknown, boolean>([
  ...[1, '1', 'true'].map((yes) => [yes, true] as const),
  ...[0, '0', 'false', ''].map((no) => [no, false] as const),
])
const readFlag = (value: unknown) => flags.get(value) ?? value

/** An id may be a number in one answer and text in the next. */
export const readId = <Value>(value: Value): Value | number =>
  typeof value === 'string' && /^(0|[1-9]\d{0,14})$/.test(value) ? Number(value) : value
const readIds = (value: unknown) => (Array.isArray(value) ? value.map(readId) : readId(value))

const readText = (value: unknown) => (typeof value === 'number' ? String(value) : value)

/** Browsers send the line breaks of a form as \r\n, and portals return them so. Text fields have \n. */
const readLines = (value: unknown) =>
  typeof value === 'string' ? value.replaceAll('\r\n', '\n') : value

/** Some of these fields are a flag in other answers, as `new`. */
const readNullableNumber = (value: unknown) =>
  value === 'true' || value === 'false' ? readFlag(value) : readNumber(value)

const hasId = (value: unknown) => typeof value === 'object' && value !== null && 'id' in value

const readers: Record<FieldType | 'id', (value: unknown) => unknown> = {
  id: readIds,
  list: readList,
  arrayOrRecord: (value) => value && readList(value),
  options: (value) =>
    Array.isArray(value) || Object.values(value ?? {}).some(hasId)
      ? readIds(readList(value))
      : value,
  texts: (value) => toArray(value as unknown[]).map(readers.text),
  record: (value) => (isEmpty(value) ? null : value),
  text: (value) => (isEmpty(value) ? '' : readText(value)),
  title: (value) => {
    const text = readers.text(value)
    return typeof text === 'string' ? titleText(text) : text
  },
  nullableString: readText,
  count: (value) => (isEmpty(value) || value === '' ? 0 : readNumber(value)),
  nullableNumber: readNullableNumber,
  flag: readFlag,
}

/** Names deleted people whose names the portal leaves out. Set at the start, as texts can’t be imported: they need this code. */
let deletedName = () => ''
export function setDeletedName(name: typeof deletedName): void {
  deletedName = name
}

/**
 * The name of a person without `name`: some answers have its parts instead, and those of deleted people may have
 * none. Deleted files and other materials have a title.
 */
function missingName({ firstName, lastName, deleted, title }: Record<string, unknown>) {
  const name = [firstName, lastName].filter(Boolean).join(' ')
  return name || (deleted === true && !title ? deletedName() : '')
}

/**
 * Converts the fields of every answer to the types in `fieldsByType`, and gives every person a `name`. Portals of
 * different versions send lists as records, numbers as text and null for empty values.
 */
export function normalizeAnswer<Answer>(answer: Answer): Answer {
  if (typeof answer !== 'object' || answer === null) return answer
  const record = answer as Record<string, unknown>
  for (const name in record) {
    const type = typeOf(name)
    const sent = readLines(record[name])
    record[name] = type ? readers[type](sent) : sent
    // For `asSent` and `formatted`.
    const hasMarkup = type === 'title' && typeof sent === 'string' && sent !== record[name]
    if (hasMarkup) record[`${name}Html`] = sent
    normalizeAnswer(record[name])
  }
  if (!record.name) {
    const name = missingName(record)
    if (name) record.name = name
  }
  return answer
}

type Title = 'title' | 'name'
type Titled = { [Field in Title | `${Title}Html`]?: string }

/**
 * A title or name as the portal sent it, while the field itself is plain text: for names that are sent back to it, and
 * for texts that a user typed, where tags and codes mean themselves.
 */
export function asSent<Row extends Titled, Field extends Title>(row: Row, field: Field) {
  const { [`${field}Html` as const]: html }: Titled = row
  // A newer answer may have changed the title.
  return html && titleText(html) === row[field] ? html : row[field]
}

/** The HTML of a title or name, for a place that shows its formatting. */
export function formatted(row: Titled, field: Title): string {
  const sent = asSent(row, field) ?? ''
  return sent === row[field] ? escapeHtml(sent) : sent
}

type Example<Sent> = Sent extends object ? { [Name in keyof Sent]?: Example<Sent[Name]> } : Sent

/**
 * Converts a value to the types of an example and fills in its missing fields. Where the example has null,
 * any value stays as it is. A flag is false if the portal sends null.
 */
export function coerceTo<Sent>(example: Example<Sent>, value: Sent): Sent
export function coerceTo(example: unknown, value: unknown): unknown {
  if (example === null || example === undefined) return isEmpty(value ?? null) ? example : value
  if (value === undefined) return example
  if (typeof example === 'boolean') return !isEmpty(value) && Boolean(readFlag(value))
  if (isEmpty(value)) return example
  if (Array.isArray(example)) return readList(value)
  if (typeof example === 'string') return readText(value)
  if (typeof example === 'number') return value === '' ? example : readNumber(value)
  if (typeof value !== 'object') return example
  return { ...value, ...coerceFields(example, value) }
}

const coerceFields = (example: object, value: object | null) =>
  Object.fromEntries(
    Object.entries(example).map(([name, exampleField]) => {
      const field = (value as Record<string, unknown>)[name]
      const isId = typeOf(name) === 'id'
      return [name, isId ? (readIds(field) ?? exampleField) : coerceTo(exampleField, field)]
    }),
  )

/** Converts any value to a list, and its rows to the types of an example. */
export function toArray<Item>(
  sent: readonly Item[] | null | undefined,
  example?: Example<Item>,
): Item[] {
  const rows = readList(sent ?? null)
  if (!Array.isArray(rows)) return []
  return example ? rows.map((row) => coerceTo(example, row)) : rows
}

/** The record in an answer, undefined if it is empty. An empty `post` or `message` comes as an empty text. */
export const recordIn = <Sent>(sent: Sent | null | undefined): Sent | undefined =>
  isEmpty(sent ?? null) || sent === '' ? undefined : sent!

/** Throws if the answer has no record. */
export function assertRecord<Sent>(sent: Sent | null | undefined): Sent {
  const record = recordIn(sent)
  if (record === undefined) throw new Failure('An answer without its record')
  return record
}

/** Some answers have their record in a field `data`. */
export function unwrap<T>(body: { data?: T } | T): T {
  const { data } = body as { data?: T }
  return data ?? (body as T)
}

/** Adds the requested id to a record without one. Throws if there is no record. */
export function withId<Sent extends { id?: string | number | null }>(
  record: Sent,
  requestedId: string | number,
) {
  const { id } = assertRecord(record)
  return { ...record, id: id ?? requestedId }
}
