import { computed, ref, watch } from 'vue'
import { Failure } from '@/core/failure'
import { browsersClosed } from '@/core/phone/browser'
import { isNotFound } from '@/core/portal/http'
import { useOwnIdInAddress } from '@/core/router/page-params'
import type { Id } from '@/core/store/entities'
import { removeGone } from './gone'
import { usePageLoad } from './use-page-load'

interface RecordOptions<T extends object> {
  /** The id in the address: `usePageParams`. */
  id: Id
  /** Where the record lives. What the portal doesn't have any more leaves it, and with it all lists. */
  table?: { get: (id: Id) => T | undefined; remove: (id: Id) => void }
  /** For records that live elsewhere, or outlast the portal's. */
  find?: (id: Id) => T | undefined
  /**
   * Asks the portal for it; call the store's action through `sendQuery`. Links may name a record by
   * another id than its own: then the answer tells by which one it is found.
   */
  load: (id: Id) => Promise<{ id: Id } | void>
  /**
   * The part of the address that names the record. Where a link did so by another id, the address
   * follows with the answer, unless the user has gone on.
   */
  param?: string
}

/** `isFullRecord: false` marks the little that a list has told: it shows only while the rest is on its way. */
const isFullRecord = (record: object) => !('isFullRecord' in record) || record.isFullRecord === true

/** One record on a page of its own: what is known shows at once, the portal's answer follows. */
export function useRecord<T extends object>({
  id,
  table,
  find = (id) => table?.get(id),
  load,
  param,
}: RecordOptions<T>) {
  const correctAddress = param === undefined ? undefined : useOwnIdInAddress(param)
  const recordId = ref(id)
  const hasFailed = ref(false)
  const record = computed(() => {
    const cached = find(recordId.value)
    return cached && (isFullRecord(cached) || !hasFailed.value) ? cached : undefined
  })

  const { isLoading, refresh } = usePageLoad(
    async () => {
      const loaded = await load(id).catch(removeGone(table, recordId.value))
      if (loaded?.id) {
        recordId.value = loaded.id
        correctAddress?.(loaded.id)
      }
      if (!record.value) throw new Failure('An answer without its record')
    },
    { hasFailed, hasContent: (error) => record.value !== undefined && !isNotFound(error) },
  )

  // Somebody has deleted it meanwhile, as a like has found out: the portal's own answer tells.
  watch(
    () => !find(recordId.value) && !isLoading.value && !hasFailed.value,
    (isLost) => isLost && refresh(),
  )

  // A course or a supervised test is taken on the portal's own page.
  watch(browsersClosed, refresh)

  return { record, isLoading, refresh }
}
