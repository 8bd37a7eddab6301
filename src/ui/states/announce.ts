import { t } from '@/core/texts'

let region: HTMLElement | undefined

/**
 * Announces something to screen readers. Not needed for notices and field errors, which they read by
 * themselves.
 */
export function announce(words: string): void {
  if (!region?.isConnected) {
    region = document.createElement('p')
    region.className = 'qv-sr-only'
    region.setAttribute('role', 'status')
    document.body.append(region)
  }
  region.textContent = ''
  // Screen readers read only changes of an existing region, so empty it first and fill it later.
  setTimeout(() => region && (region.textContent = words), 100)
}

/** Announces the number of search results. */
export function announceFound(count: number, hasMore = false): void {
  announce(t('common.found', { count: `${count}${hasMore ? '+' : ''}` }))
}
