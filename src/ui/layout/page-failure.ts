import { inject, provide, type InjectionKey } from 'vue'
import { apiError } from '@/core/portal/api-error'

const failure: InjectionKey<() => boolean> = Symbol('page failure')

/** The page's side: its header follows whether an error page has taken the place of the content. */
export function providePageFailure(): void {
  provide(failure, () => apiError.showErrorPage)
}

/** For what acts on a page's content. A window that lies over a page has a header of its own. */
export function usePageFailure(): () => boolean {
  return inject(failure, () => () => false, true)
}
