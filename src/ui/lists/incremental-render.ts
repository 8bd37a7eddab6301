import { inject, onScopeDispose, provide, ref, type InjectionKey, type Ref } from 'vue'
import { whenIdle } from '@/core/idle'

const aheadKey: InjectionKey<Readonly<Ref<boolean>>> = Symbol('isAhead')

/** For the items of a virtual list: whether they are rendered before they are visible. */
export function provideAhead(isAhead: Readonly<Ref<boolean>>): void {
  provide(aheadKey, isAhead)
}

/**
 * Renders a card in steps, each in an idle moment, if it isn't visible yet: a slow phone then drops fewer
 * frames while scrolling. Returns the number of parts to render; for a visible card all at once.
 */
export function useIncrementalRender(count: number): Readonly<Ref<number>> {
  const isAhead = inject(aheadKey, undefined)?.value
  const parts = ref(isAhead ? 1 : count)
  let isUnmounted = false

  function next() {
    if (isUnmounted || parts.value >= count) return
    parts.value += 1
    whenIdle(next)
  }
  if (isAhead) whenIdle(next)
  onScopeDispose(() => (isUnmounted = true))
  return parts
}
