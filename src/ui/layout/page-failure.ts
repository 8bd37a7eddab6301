import { inject, provide, type InjectionKey } from 'vue'
import { apiError } from '@/core/portal/api-error'

const failure: InjectionKey<() => boolean> = Symbol('page failure')

/** For a page: tells its header whether the error page is shown. */
export function providePageFailure(): void {
  provide(failure, () => apiError.showErrorPage)
}

/** For a page's header. Always false in a window outside the page. */
export function usePageFailure(): () => boolean {
  return inject(failure, () => () => false, true)
}
