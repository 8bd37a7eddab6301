import type { Id } from '@/core/store/entities'

export interface SearchTag {
  id: Id
  name: string
  description?: string
}

declare module '@/core/router/navigation-state' {
  interface NavigationState {
    /** The tag that the search page opens with. */
    tag?: SearchTag
  }
}
