import { itemPage } from '@/core/modules/item-pages'
import { openAddress } from '@/core/router/current'
import type { Id } from '@/core/store/entities'
import { formatDate, parseUtc, t } from '@/core/texts'
import { dayjs, type Dayjs } from '@/core/texts/dayjs'
import { explainClosed, isClosed } from './closed'
import { explainLock, type MaterialContext } from './material'

/** The status of a plan, a quest or one of their materials. The portal computes all of it. */
export interface MaterialStatus {
  status?: 'none' | 'in_progress' | 'success' | 'fail' | 'expired' | 'locked' | 'pause'
  percent?: number
  /** In UTC, as "2026-03-05 21:30:00"; empty without a date. */
  openDate?: string
  deadlineDate?: string
  /** The quests that have to be finished before this one opens. */
  requiredQuests?: { id: Id; title: string }[]
}

/** A material in a plan or in the stage of a quest. */
interface Step {
  type: string
  /** Missing for an event that the user still has to choose. */
  id?: Id
  status: MaterialStatus
}

/** The page of a step, or undefined while it can't be opened. */
export const stepPage = ({ type, id, status }: Step, context: MaterialContext) =>
  id === undefined || status.status === 'locked' || isClosed(type)
    ? undefined
    : itemPage(type, id, context)

/**
 * What a tap on a closed step does: it tells the user why. Undefined for an open one. `text` is the key of the module's
 * texts for it.
 */
export function stepRefusal({ type, status }: Step, text: string): (() => void) | undefined {
  if (isClosed(type)) return explainClosed
  if (status.status !== 'locked') return undefined
  const opening = status.openDate ? parseUtc(status.openDate) : undefined
  return () => explainLock(opening, { text, format: 'D MMMM' })
}

/** Opens a step, or tells the user why it is closed. */
export function openStep(step: Step, context: MaterialContext, text: string): void {
  const page = stepPage(step, context)
  if (page) openAddress(page)
  else stepRefusal(step, text)?.()
}

/**
 * "From 3 March to 12 March": the dates in the future. `text` is the beginning of the module's text keys
 * for it.
 */
export function datesAhead(
  { openDate, deadlineDate }: MaterialStatus,
  text: string,
  now: Dayjs = dayjs(),
): string {
  const ahead = (date?: string) =>
    date && parseUtc(date).isAfter(now) ? formatDate(parseUtc(date), 'D MMMM') : ''
  const [opens, ends] = [ahead(openDate), ahead(deadlineDate)]
  if (opens) return t(`${text}_start_prefix`) + opens + (ends && t(`${text}_date_separator`) + ends)
  return ends && !openDate ? t(`${text}_end_prefix`) + ends : ''
}
