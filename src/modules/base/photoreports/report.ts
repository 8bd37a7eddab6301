import { entityTable, type Id } from '@/core/store/entities'
import { formatDate, formatDatePeriod, parseDay, type TimeValue } from '@/core/texts/dates'
import { plural, t } from '@/core/texts'

export const reportStatuses = ['in_work', 'check', 'modification', 'completed'] as const
export type ReportStatus = (typeof reportStatuses)[number]

export interface PhotoReport {
  id: Id
  title: string
  description: string
  status: ReportStatus
  percent: number | null
  start: TimeValue
  finish: TimeValue
  /** Changed since the user last saw it. */
  new: boolean
  department: { id: Id; title: string } | null
  canUpload: boolean
  canEdit: boolean
  canDelete: boolean
  canDownload: boolean
  /** Null hides the button; false disables it, with an explanation. */
  canSubmit: boolean | null
  canAccept: boolean | null
  canDecline: boolean | null
  canCleanup: boolean | null
  /** Loaded with all fields, not only for a list. */
  isFullRecord: boolean
}

export const noReportRights = {
  canSubmit: null,
  canAccept: null,
  canDecline: null,
  canCleanup: null,
}

export const reports = entityTable<PhotoReport>('photoreports', () => ({
  title: '',
  description: '',
  status: 'in_work',
  percent: null,
  start: null,
  finish: null,
  new: false,
  department: null,
  canUpload: false,
  canEdit: false,
  canDelete: false,
  canDownload: false,
  ...noReportRights,
  isFullRecord: false,
}))

/** "3 — 5 декабря", "С 3 декабря" or nothing. */
export function periodOf({ start, finish }: Pick<PhotoReport, 'start' | 'finish'>): string {
  // Seconds, as a number or a text.
  const [from, until] = [start, finish].map((date) => (date ? String(date) : ''))
  if (from && until) return formatDatePeriod(from, until)
  if (from) return t('photoreports.from_date', { date: formatDate(parseDay(from), 'LL') })
  if (until) return t('photoreports.until_date', { date: formatDate(parseDay(until), 'LL') })
  return ''
}

export type ReportStep = 'submit' | 'accept' | 'decline' | 'cleanup'

export interface ReportAction {
  step: ReportStep
  /** The text key, in `actions` for the button and in `alerts` for the question. */
  name: 'send_for_review' | 'accept_report' | 'send_for_modification' | 'clean_my_photos'
  theme: 'primary' | 'success' | 'primary-dim'
  disabled: boolean
  tooltip?: string
}

/** The report's next step, by its status and the user's rights. */
export function mainAction(report: PhotoReport, emptyBlocks: number): ReportAction | undefined {
  const { status, canAccept, canDecline, canSubmit } = report
  if (status === 'check') {
    if (canAccept) {
      return { step: 'accept', name: 'accept_report', theme: 'success', disabled: false }
    }
    return typeof canDecline === 'boolean'
      ? {
          step: 'decline',
          name: 'send_for_modification',
          theme: 'primary',
          disabled: !canDecline,
        }
      : undefined
  }
  if (typeof canSubmit !== 'boolean') return undefined
  const amount = plural('photoreports.tooltips.no_subzones_photos.pluralization', emptyBlocks)
  return {
    step: 'submit',
    name: 'send_for_review',
    theme: 'primary',
    disabled: !canSubmit,
    tooltip:
      emptyBlocks > 0 ? t('photoreports.tooltips.no_subzones_photos.text', { amount }) : undefined,
  }
}

export function sideAction({ canCleanup }: PhotoReport): ReportAction | undefined {
  if (typeof canCleanup !== 'boolean') return undefined
  return {
    step: 'cleanup',
    name: 'clean_my_photos',
    theme: 'primary-dim',
    disabled: !canCleanup,
    tooltip: canCleanup ? undefined : t('photoreports.tooltips.no_user_photos'),
  }
}
