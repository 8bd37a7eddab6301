import { computed, ref, watch } from 'vue'
import { Failure } from '@/core/failure'
import { useNetworkStore } from '@/core/offline/network'
import { browserCloseCount } from '@/core/phone/browser'
import { isNotFound } from '@/core/portal/http'
import { useOwnIdInAddress } from '@/core/router/page-params'
import type { Id } from '@/core/store/entities'
import { removeGone } from './gone'
import { usePageLoad } from './use-page-load'

interface RecordOptions<T extends object> {
  /** The id in the address, from `usePageParams`. */
  id: Id
  /**
   * The record's entity table. A record that the portal no longer has is removed from it, and so from all
   * lists.
   */
  table?: { get: (id: Id) => T | undefined; remove: (id: Id) => void }
  /** For records that are kept elsewhere, or longer than on the portal. */
  find?: (id: Id) => T | undefined
  /**
   * Loads the record: calls the store's action through `sendQuery`. A link may name the record by a code;
   * the answer contains its id then.
   */
  load: (id: Id) => Promise<{ id: Id } | void>
  /**
   * The route's parameter with the id. A code in the address is replaced by the record's id, unless the
   * user has left the page.
   */
  param?: string
}

/** `isFullRecord: false` marks a record from a list, which is shown only while the full one loads. */
const isFullRecord = (record: object) => !('isFullRecord' in record) || record.isFullRecord === true

/** A record on its own page. The known data shows at once and is replaced by the portal's answer. */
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

  const { isLoading, refresh, refreshQuietly } = usePageLoad(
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

  // The record has left its table, e.g. a like was answered with 404. Loading it again shows the portal's
  // reason.
  watch(
    () => !find(recordId.value) && !isLoading.value && !hasFailed.value,
    (isLost) => isLost && refresh(),
  )

  // Courses and supervised tests open on the portal's page, in a browser over the app.
  watch(browserCloseCount, refresh)
  watch(() => useNetworkStore().lateWrites, refreshQuietly)

  return { record, isLoading, refresh }
}
