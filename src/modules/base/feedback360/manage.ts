import type { Pagination } from '@/patterns/lists/paged'
import { STATUS, type Assessment, type AssessmentPerson } from './assessment'

/** A campaign in the administrator's list. */
export interface ManageListItem extends Assessment {
  completedAssessmentCount: number
  totalAssessmentCount: number
  /** There are changes that no administrator has seen yet. */
  mark?: boolean
}

export interface ManageUserRow extends AssessmentPerson {
  mark?: boolean
}

/** A campaign with a page of evaluated people. */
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
/** The status of an evaluated person. */
export const userStatus = ({ status = '' }: AssessmentPerson) =>
  userStatuses[status] ?? STATUS.NOT_RATED

/** The status of an evaluator; after the campaign always "results". */
export function evaluatorStatus({ status = '' }: AssessmentPerson, campaign?: string): string {
  if (campaign !== 'in_progress') return STATUS.RESULTS
  if (status === STATUS.COMPLETED || status === STATUS.CANCELLED) return status
  return userStatus({ status } as AssessmentPerson)
}
