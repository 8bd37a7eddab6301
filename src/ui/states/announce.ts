import { t } from '@/core/texts'

let region: HTMLElement | undefined

/**
 * Tells whoever listens to the screen what others see happen. What shows as a notice or under a field is told
 * by itself.
 */
export function announce(words: string): void {
  if (!region?.isConnected) {
    region = document.createElement('p')
    region.className = 'qv-sr-only'
    region.setAttribute('role', 'status')
    document.body.append(region)
  }
  region.textContent = ''
  // Only what changes in a region that is there already is told, the same words too.
  setTimeout(() => region && (region.textContent = words), 100)
}

/** How many were found for what somebody is typing. */
export function announceFound(count: number, hasMore = false): void {
  announce(t('common.found', { count: `${count}${hasMore ? '+' : ''}` }))
}
