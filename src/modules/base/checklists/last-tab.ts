import { openAddress } from '@/core/router/current'
import { readEntry, writeEntry } from '@/core/store/local-table'
import { ROUTES, tabNames } from './routes'

/** It belongs to the device: no sign-out forgets it. */
const key = 'last-visited-checklist-tab'

export function setLastVisitedChecklistTab(name: string): void {
  writeEntry(key, () => name)
}

/** Where a checklist is left for, whichever page has opened it. */
export function openLastTab(): void {
  const stored = readEntry(key)
  const name = tabNames.includes(stored) ? stored : ROUTES.TEAM
  openAddress({ name }, { replace: true })
}
