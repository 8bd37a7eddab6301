import { sendQuery } from '@/core/offline/send-query'
import { usePageLoad } from '@/patterns/record/use-page-load'
import { useCatalogStore } from './store'

/** Cart and orders, which the catalogue's pages show beside their own content. */
export function useCart() {
  const store = useCatalogStore()
  return usePageLoad(
    () => Promise.all([sendQuery('get', store.getCart), sendQuery('get', store.getOrders)]),
    { hasContent: () => true },
  )
}
