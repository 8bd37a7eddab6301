import { returnTo } from '@/core/router/go-back'
import { readEntry, writeEntry } from '@/core/store/local-table'
import { ROUTES, tabNames } from './routes'

/** Kept on the device, also after a sign-out. */
const key = 'last-visited-checklist-tab'

export function setLastVisitedChecklistTab(name: string): void {
  writeEntry(key, () => name)
}

/** Opens the last used list: "back" from a checklist always leads there. */
export function openLastTab(): void {
  const stored = readEntry(key)
  const name = tabNames.includes(stored) ? stored : ROUTES.TEAM
  returnTo({ name })
}
