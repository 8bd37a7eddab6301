import type { Ref } from 'vue'
import { keptValue } from '@/core/router/kept-value'
import type { Id } from '@/core/store/entities'

/** Whether a section is open. "Back" to its page restores it: otherwise the content below would have moved. */
export const useFold = (name: Id, isOpenAtFirst = false): Ref<boolean> =>
  keptValue(name, isOpenAtFirst)
