import { sendQuery } from '@/core/offline/send-query'
import { usePageLoad } from '@/patterns/record/use-page-load'
import { useCatalogStore } from './store'

/** Loads the cart and orders for the catalogue's pages. */
export function useCart() {
  const store = useCatalogStore()
  return usePageLoad(() => [sendQuery('get', store.getCart), sendQuery('get', store.getOrders)], {
    hasContent: () => true,
  })
}
