import type { Id } from '@/core/store/entities'
import type { UserSummary } from '@/ui/people/person'

/** A tab with departments: those where the user takes photos, or those where they judge them. */
export interface DepartmentsTab {
  key: string
  text: string
}

/** A row of the list. */
export interface Department {
  id: Id
  title: string
  /** Changed since the user last saw it. */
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

export interface ReportTemplate {
  id: Id
  title: string
  /** In days. */
  deadline?: number | null
}

export type Inspector = UserSummary & { name: string; post?: string }

export interface DepartmentCard {
  id: Id
  title: string
  head?: { id: Id; name: string } | null
  inspectors?: Inspector[] | null
  hasRules?: boolean
  /** Null: no reports are created here; false: there is no template. */
  canCreateReport?: boolean | null
  templates?: ReportTemplate[] | null
}
