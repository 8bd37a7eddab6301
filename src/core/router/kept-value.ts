import { ref, watch, type Ref } from 'vue'
import { currentPage } from './current'
import { isReturn } from './go-back'
import { pageOf } from './scroll'

/** By page and name. */
const values = new Map<string, unknown>()

/** A value that "back" to its page restores. A page that is opened in another way begins with `initial`. */
export function useKeptValue<T>(name: string | number, initial: T): Ref<T> {
  // Read each time: the address may be completed while the page loads.
  const key = () => `${pageOf(currentPage())} ${name}`
  if (!isReturn()) values.delete(key())
  const value = ref(values.get(key()) ?? initial) as Ref<T>
  watch(value, (changed) => values.set(key(), changed), { flush: 'sync' })
  return value
}
