import { useRoute } from 'vue-router'
import { sendQuery } from '@/core/offline/send-query'
import { useRecord } from '@/patterns/record/use-record'
import { dialogs } from './dialog'
import { useDialogStore } from './store'

/** The dialogue that the address names. */
export function useDialog() {
  const route = useRoute()
  const store = useDialogStore()
  return useRecord({
    id: () => String(route.params.id),
    find: dialogs.get,
    isWhole: ({ isWhole }) => isWhole,
    load: (id) => sendQuery('get', store.getDataById, id),
  })
}
