import type { Pagination } from '@/patterns/lists/paged'
import { STATUS, type Assessment, type AssessmentPerson } from './assessment'

/** A campaign in the administrator's list. */
export interface ManageListItem extends Assessment {
  completedAssessmentCount: number
  totalAssessmentCount: number
  /** Something has changed that no administrator has looked at. */
  mark?: boolean
}

export interface ManageUserRow extends AssessmentPerson {
  mark?: boolean
}

/** A campaign with one page of those who are evaluated. */
export interface ManageAssessment extends Assessment {
  users: ManageUserRow[]
  pagination: Pagination
}

export interface ManageStatistics {
  completedCount: number
  totalCount?: number
  inProgressCount: number
  chooseCount: number
  confirmCount: number
}

const userStatuses: Partial<Record<string, string>> = {
  choose: STATUS.CHOOSING,
  'confirm-list': STATUS.CONFIRMING,
  confirm: STATUS.CONFIRMING,
  rated: STATUS.RATED,
}
/** How far somebody who is evaluated is. */
export const userStatus = ({ status = '' }: AssessmentPerson) =>
  userStatuses[status] ?? STATUS.NOT_RATED

/** How far an evaluator is; once the campaign is over only its results count. */
export function evaluatorStatus({ status = '' }: AssessmentPerson, campaign?: string): string {
  if (campaign !== 'in_progress') return STATUS.RESULTS
  if (status === STATUS.COMPLETED || status === STATUS.CANCELLED) return status
  return userStatus({ status } as AssessmentPerson)
}
