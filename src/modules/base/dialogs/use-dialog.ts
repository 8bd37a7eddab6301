import { sendQuery } from '@/core/offline/send-query'
import { usePageParams } from '@/core/router/page-params'
import { useRecord } from '@/patterns/record/use-record'
import { dialogs } from './dialog'
import { useDialogStore } from './store'

/** The dialogue of the page's address. */
export function useDialog() {
  const { id } = usePageParams('id')
  const store = useDialogStore()
  return useRecord({
    id,
    table: dialogs,
    load: (id) => sendQuery('get', store.getDataById, id),
  })
}
