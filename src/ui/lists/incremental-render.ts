import { inject, onScopeDispose, provide, ref, type InjectionKey, type Ref } from 'vue'
import { whenIdle } from '@/core/idle'

const aheadKey: InjectionKey<Readonly<Ref<boolean>>> = Symbol('isAhead')

/** For items of long lists: whether their content is being drawn before anybody can see it. */
export function provideAhead(isAhead: Readonly<Ref<boolean>>): void {
  provide(aheadKey, isAhead)
}

/**
 * A card that is drawn ahead of the reader comes in parts, each in an idle moment of its own: a slow
 * phone misses no frame. Gives how many parts are there; what is in view has them all at once.
 */
export function useIncrementalRender(count: number): Readonly<Ref<number>> {
  const isAhead = inject(aheadKey, undefined)?.value
  const parts = ref(isAhead ? 1 : count)
  let isGone = false

  function next() {
    if (isGone || parts.value >= count) return
    parts.value += 1
    whenIdle(next)
  }
  if (isAhead) whenIdle(next)
  onScopeDispose(() => (isGone = true))
  return parts
}
