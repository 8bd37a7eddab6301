import { Failure } from '@/core/failure'
import { escapeHtml } from '@/core/html/text'
import type { UserAvatar } from '@/core/session/user-record'
import { sameId, type Id } from '@/core/store/entities'
import { formatDate, parseDay } from '@/core/texts/dates'
import type { Pagination } from '@/patterns/lists/paged'
import type { FileItem } from '@/ui/files/file'
import type { UserSummary } from '@/ui/people/person'

/** A tab of the module; its id is the name of its route. */
export interface ChecklistTab {
  id: string
  title: string
}

export interface ChecklistPage<Item> {
  items: Item[]
  pagination: Pagination | null
}

/** An evaluated employee or an evaluator. */
export interface ChecklistEmployee {
  id: Id
  name: string
  post?: string
  avatar?: UserAvatar
  online?: boolean
  phone?: string
  email?: string
  telegram?: string
  whatsapp?: string
  /** 0: a woman; 1: a man; anything else: not given. */
  gender?: number | null
}

/** Seconds since 1970, or a date as text. */
type Moment = number | string | null | undefined

/** A row of the list of employees. `countExam` is the number of their checklists. */
export interface ChecklistTeamItem {
  user: ChecklistEmployee
  countExam: number
  lastExam?: Moment
  deleted?: boolean
}

export type ExamStatus = 'in_progress' | 'draft' | 'complete'

/** A filled checklist in a list. */
export interface ChecklistExamItem {
  id: Id
  checklist: Pick<ChecklistSummary, 'title'>
  author: ChecklistEmployee
  start?: Moment
  finish?: Moment
  points: number
  maxPoints: number
  status: ExamStatus
}

export interface ChecklistSummary {
  id: Id
  title: string
}

interface ChecklistOption {
  id: Id
  /** HTML, like the texts of questions and blocks. */
  text: string
  selected: boolean
}

export interface ChecklistQuestion {
  id: Id
  text: string
  type: 'single' | 'multiple' | 'free' | 'file'
  options?: ChecklistOption[]
  /** The answer to a free question. */
  value?: string | null
  files?: FileItem[]
  comment?: string | null
  commented?: boolean
  required?: boolean
  /** "No information": the evaluator can't answer. */
  no_data?: boolean
  answered?: boolean
  points: number
  maxPoint: number
}

export interface ChecklistBlock {
  id: Id
  title: string
  points: number
  maxPoints: number
  questions: ChecklistQuestion[]
}

/** A filled checklist with its answers. */
export interface ChecklistExam {
  id: Id
  author: ChecklistEmployee
  user: ChecklistEmployee
  blocks: ChecklistBlock[]
}

/** Changed fields of an answer. */
export interface ChecklistAnswerEntry {
  value?: Id | Id[] | null
  comment?: string
  no_data?: boolean
}

export interface ChecklistAnswers {
  submitType: 'draft' | 'complete' | 'clear'
  /** By question id; for drafts only. */
  data?: Record<string, ChecklistAnswerEntry>
}

export interface ChecklistScore {
  value: number
  total: number
}

export function personSummary({ id, name, avatar, post = '' }: ChecklistEmployee): UserSummary {
  return { id, name, avatar, subtitle: escapeHtml(post) }
}

export function dayText(moment: Moment): string {
  return moment ? formatDate(parseDay(String(moment)), 'LL') : ''
}

/** Answered, or marked "No information". */
export const isSettled = ({ answered, no_data }: ChecklistQuestion) => Boolean(answered || no_data)
export const isBlockSettled = ({ questions }: ChecklistBlock) => questions.every(isSettled)

/** The checklist can't be published yet. */
export class UnansweredError extends Failure {}

export function checklistScoreColor({ value, total }: ChecklistScore): string {
  const percent = total ? (value / total) * 100 : 100
  const [, color] = steps.find(([below]) => percent < below) ?? [0, 'success']
  return `var(--qv-color-${percent === 0 ? 'gray' : color}-500)`
}

const steps: [below: number, color: string][] = [
  [25, 'red'],
  [50, 'orange'],
  [75, 'primary'],
]

/** A checklist that another evaluator has only begun is shown as "new". */
export function shownStatus({ status, author }: ChecklistExamItem, viewer: Id) {
  return status === 'in_progress' && !sameId(author.id, viewer) ? 'new' : status
}
