const names = (text: string) => new Set(text.trim().split(/\s+/))

/** What the portal's fields are wherever they stand; names that mean several things aren't here. */
const lists = names(`
  items categories childrens tags questions links filters tabs members teams materials current idle
  sessions scoreTypes hints markers options images videos gallery contentList starNominations
  departments developmentPlanGoals developmentPlanBlocks developmentPlanActions blocks assessments
  rating rounds students starHistories periodList keyResults`)
const texts = names('title name text summary firstName lastName label')
const numbers = names(`
  count score scoreFull karma membersCount childsTeamCount questionsAnswered questionsTotal
  stageNumber materialNumber done inProgress notStarted totalRecords gameLimit countAwardedPlaces`)

/**
 * Portals of other versions leave out what is empty, number their lists and write numbers as text.
 * Here, where every answer comes in, a field becomes what its name promises.
 */
export function asPromised(name: string, value: unknown): unknown {
  if (lists.has(name) && !Array.isArray(value)) {
    const entries = Object.entries(typeof value === 'object' ? (value ?? {}) : { value })
    return entries.every(([key]) => /^\d+$/.test(key)) ? entries.map(([, entry]) => entry) : value
  }
  if (texts.has(name)) return typeof value === 'number' ? String(value) : (value ?? '')
  if (numbers.has(name)) {
    const number = Number(value || 0)
    // "85%" stays what it is.
    return Number.isFinite(number) ? number : value
  }
  return value
}
