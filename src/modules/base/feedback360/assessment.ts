import { escapeHtml } from '@/core/html/text'
import { toArray } from '@/core/portal/answer'
import { formatDate, formatDatePeriod, parseDay } from '@/core/texts/dates'
import type { UserAvatar } from '@/core/session/user-record'
import { sameId, type Id } from '@/core/store/entities'
import type { UserSummary } from '@/ui/people/person'

/** Statuses of a row or a campaign. */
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

/** Statuses that call for the user's action: the row has a button instead of a label. */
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

/** A campaign. Dates are texts or seconds since 1970. */
export interface Assessment {
  id: Id
  title: string
  /** HTML. */
  description?: string | null
  start?: string | number | null
  finish?: string | number | null
  /** The last days to choose evaluators and, for a head, to confirm them. */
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
  /** For an evaluator, "completed" after their answer. */
  status?: string
}

/** A row of the lists: a person in a campaign. */
export interface EvaluationItem {
  /** See `surveyCacheKey`. */
  id: string
  assessment: Assessment
  user: AssessmentPerson
  head?: AssessmentPerson | null
  status: string
}

/** The key of a survey, a row or a result. */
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

/** Translate the portal's status of a row for each list. Undefined: the status stays. */
export const statusRules = {
  evaluating(status, campaign) {
    if (status === 'in_progress' && campaign === 'in_progress') return ACTION.CONTINUE
    if (status === 'not_started' && closed(status, campaign)) return STATUS.NOT_RATED
    return undefined
  },
  assessments: closed,
  team: (status, campaign) => closed(status, campaign) ?? teamStatuses[status],
} satisfies Record<string, Rule>

/** A row as the portal sends it. */
export type EvaluationRow = Omit<EvaluationItem, 'id' | 'user'> & { user?: AssessmentPerson | null }

/** Rows without a user get `self`, in the list of the user's own evaluations, or are dropped. */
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

export function campaignStatus({ status }: Pick<Assessment, 'status'>): string {
  if (status === 'result') return STATUS.RESULTS
  return status === 'in_progress' || status === 'finish' ? status : STATUS.NOT_RATED
}

export const dayText = (day: string | number) => formatDate(parseDay(day), 'LL')
export const periodText = ({ start, finish }: Assessment) =>
  start && finish ? formatDatePeriod(start, finish) : ''

/** The deadline of a row's next step, and whether that is the head's confirmation. */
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

/** Evaluators may refuse until they have answered; the evaluated person's head may not. */
export const isRefusable = ({ head, status }: EvaluationItem, userId: Id) =>
  !sameId(head?.id, userId) && (status === ACTION.NOT_STARTED || status === ACTION.CONTINUE)
