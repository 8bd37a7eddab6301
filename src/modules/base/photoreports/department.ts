import type { Id } from '@/core/store/entities'
import type { UserSummary } from '@/ui/people/person'

/** Departments stand under tabs: those where one takes photos, those whose photos one judges. */
export interface DepartmentsTab {
  key: string
  text: string
}

/** As the list tells it. */
export interface Department {
  id: Id
  title: string
  /** Something has changed since the user saw it. */
  new?: boolean
  lastModified?: string | number | null
  inWorkAmount?: number | null
  inModificationAmount?: number | null
}

export type DepartmentSort = 'in_work_amount' | 'in_modification_amount' | 'last_modified'

export interface DepartmentOrder {
  sort: DepartmentSort
  direction: 'ASC' | 'DESC'
}

/** What a new report can be made from. */
export interface ReportTemplate {
  id: Id
  title: string
  /** In how many days it should be done. */
  deadline?: number | null
}

export type Inspector = UserSummary & { name: string; post?: string }

export interface DepartmentCard {
  id: Id
  title: string
  head?: { id: Id; name: string } | null
  inspectors?: Inspector[] | null
  hasRules?: boolean
  /** Null: reports aren't made here; false: there is nothing to make one from. */
  canCreateReport?: boolean | null
  templates?: ReportTemplate[] | null
}
