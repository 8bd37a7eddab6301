import { computed, nextTick, watch } from 'vue'
import { useRoute, useRouter, type LocationQueryRaw } from 'vue-router'
import { sendQuery } from '@/core/offline/send-query'
import { useIsStaying } from '@/core/router/is-mounted'
import { sameId } from '@/core/store/entities'
import { useRecord } from '@/patterns/record/use-record'
import { photoStatuses } from './photo'
import { reports } from './report'
import { useReportStore, type View } from './report-store'

/**
 * The report of the page's address. The address also keeps the open zone, filter and photo, so that
 * links can open them.
 */
export function useReport() {
  const store = useReportStore()
  const route = useRoute()
  const router = useRouter()
  const isStaying = useIsStaying()
  const reportId = String(route.params.reportId)

  const parameter = (name: string) => route.query[name]?.toString() || undefined
  const setQuery = (query: LocationQueryRaw) =>
    router.replace({ query: { ...route.query, ...query } }).then(() => nextTick())

  const status = computed<View['status']>(
    () => photoStatuses.find((status) => status === parameter('status')) ?? 'all',
  )
  const view = computed(() => ({ reportId, status: status.value }))

  const { record, isLoading, refresh } = useRecord({
    id: reportId,
    table: reports,
    async load(id) {
      await sendQuery('get', store.getReport, id)
      await sendQuery('get', store.getZones, view.value)
    },
  })
  watch(status, refresh)

  const zones = computed(() => store.zonesOf(view.value))
  const zone = computed(
    () => zones.value?.find(({ id }) => sameId(id, parameter('zone'))) ?? zones.value?.[0],
  )
  watch(zones, async (loaded) => {
    if (loaded?.length === 0 && parameter('zone') && (await isStaying()))
      await setQuery({ zone: undefined })
  })

  return {
    report: record,
    isLoading,
    refresh,
    status,
    view,
    /** Undefined while loading. */
    zones,
    zone,
    photoId: computed(() => parameter('photo')),
    photoTab: computed(() => parameter('photoTab')),
    /** Changes the zone, filter or photo, without a new step for "back". Undefined removes a parameter. */
    setQuery,
  }
}
