import type { Id } from '@/core/store/entities'

export interface SearchTag {
  id: Id
  name: string
  description?: string
}

declare module '@/core/router/navigation-state' {
  interface NavigationState {
    /** The search page opens with this tag chosen. */
    tag?: SearchTag
  }
}
