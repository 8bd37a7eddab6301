import { escapeHtml } from '@/core/html/text'
import { toArray } from '@/core/portal/answer'
import { formatDate, formatDatePeriod, parseDay } from '@/core/texts/dates'
import type { UserAvatar } from '@/core/session/user-record'
import { sameId, type Id } from '@/core/store/entities'
import type { UserSummary } from '@/ui/people/person'

/** How far a row or a campaign is. */
export const STATUS = {
  COMPLETED: 'completed',
  CANCELLED: 'cancelled',
  FINISH: 'finish',
  CONFIRMING: 'confirm',
  CONFIRMING_LIST: 'confirm-list',
  IN_PROGRESS: 'in_progress',
  NOT_RATED: 'not_rated',
  RATED: 'rated',
  CHOOSING: 'choosing',
  RESULTS: 'results',
} as const

/** What the person can do next: a row with such a status has a button in place of a mark. */
export const ACTION = {
  CHOOSE: 'choose',
  RATE_SELF: 'rate_self',
  RESULT: 'result',
  NOT_STARTED: 'not_started',
  START_RATE: 'start_rate',
  CONTINUE: 'continue',
  CONFIRM_LIST: 'confirm-list',
} as const

const actions: readonly string[] = Object.values(ACTION)
export const isAction = (status: string) => actions.includes(status)

/** One campaign. Its days are seconds since 1970 or a date as text. */
export interface Assessment {
  id: Id
  title: string
  /** HTML. */
  description?: string | null
  start?: string | number | null
  finish?: string | number | null
  /** Last days to choose one's evaluators and, for a head, to confirm them. */
  selectionDeadline?: string | number | null
  confirmationDeadline?: string | number | null
  status?: string
}

export interface AssessmentPerson {
  id: Id
  name: string
  post?: string
  avatar?: UserAvatar
  url?: string
  deleted?: boolean
  /** Of an evaluator: "completed" once they have answered. */
  status?: string
}

/** A row of the lists: somebody in a campaign. */
export interface EvaluationItem {
  /** Made here of campaign and person, as surveys are named. */
  id: string
  assessment: Assessment
  user: AssessmentPerson
  head?: AssessmentPerson | null
  status: string
}

/** Names a survey, a row, a result: somebody in a campaign. */
export const surveyCacheKey = (assessmentId: Id, userId: Id) => `${assessmentId}/${userId}`

export function personSummary({ avatar, id, name, deleted, post }: AssessmentPerson): UserSummary {
  return { avatar, id, name, deleted, subtitle: escapeHtml(post ?? '') }
}

type Rule = (status: string, campaign?: string) => string | undefined

const closed: Rule = (_status, campaign) =>
  campaign === 'finish' || campaign === 'result' ? campaign : undefined

const teamStatuses: Partial<Record<string, string>> = {
  choose: STATUS.CHOOSING,
  confirm: ACTION.CONFIRM_LIST,
  rate_self: STATUS.IN_PROGRESS,
  rated: STATUS.IN_PROGRESS,
}

/** The portal's status of a row as each list tells it; what no rule names stays. */
export const statusRules = {
  evaluating(status, campaign) {
    if (status === 'in_progress' && campaign === 'in_progress') return ACTION.CONTINUE
    if (status === 'not_started' && closed(status, campaign)) return STATUS.NOT_RATED
    return undefined
  },
  assessments: closed,
  team: (status, campaign) => closed(status, campaign) ?? teamStatuses[status],
} satisfies Record<string, Rule>

/** As the portal sends it. */
export type EvaluationRow = Omit<EvaluationItem, 'id' | 'user'> & { user?: AssessmentPerson | null }

/** Rows about the reader may name nobody (`self`); elsewhere such a row is about no one. */
export function readRows(
  rows: readonly EvaluationRow[] | null | undefined,
  rule: Rule,
  self?: AssessmentPerson,
): EvaluationItem[] {
  return toArray(rows).flatMap((row) => {
    const user = row.user?.id ? row.user : self
    if (!user || !row.assessment) return []
    const id = surveyCacheKey(row.assessment.id, user.id)
    return { ...row, user, id, status: rule(row.status, row.assessment.status) ?? row.status }
  })
}

/** A campaign's own mark. */
export function campaignStatus({ status }: Pick<Assessment, 'status'>): string {
  if (status === 'result') return STATUS.RESULTS
  return status === 'in_progress' || status === 'finish' ? status : STATUS.NOT_RATED
}

export const dayText = (day: string | number) => formatDate(parseDay(day), 'LL')
export const periodText = ({ start, finish }: Assessment) =>
  start && finish ? formatDatePeriod(start, finish) : ''

/** Until when something has to be done about a row, and whether that is a head's confirmation. */
export function deadlineOf(
  status: string,
  assessment?: Assessment,
): { day: string | number; isConfirmation?: true } | undefined {
  if (!assessment) return undefined
  const { finish, selectionDeadline, confirmationDeadline } = assessment
  const until = finish ? { day: finish } : undefined
  if (status === ACTION.RESULT) return until
  if (assessment.status !== 'in_progress') return undefined
  if (status === STATUS.CHOOSING && selectionDeadline) return { day: selectionDeadline }
  const confirms = status === STATUS.CONFIRMING || status === STATUS.CONFIRMING_LIST
  if (confirms && confirmationDeadline) return { day: confirmationDeadline, isConfirmation: true }
  return until
}

/** A head answers for their people: only other evaluators may refuse, and only what isn't done. */
export const isRefusable = ({ head, status }: EvaluationItem, me: Id) =>
  !sameId(head?.id, me) && (status === ACTION.NOT_STARTED || status === ACTION.CONTINUE)
