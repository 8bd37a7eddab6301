import { defineStore } from 'pinia'
import { serialQueue } from '@/core/serial-queue'
import { sendOnce } from '@/core/offline/send-once'
import { replayQueue } from '@/core/offline/replay'
import { dropWaiting, waitingRequests } from '@/core/offline/waiting'
import { coerceTo, toArray, recordIn, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { Refusal } from '@/core/portal/refusal'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { emptyFeed, newFeed, withCategories } from '@/patterns/feed/feed'
import { putPage, type Page, type Pagination } from '@/patterns/lists/paged'
import { removeGone } from '@/patterns/record/gone'
import {
  prizes,
  type CatalogCart,
  type CatalogOrder,
  type CatalogPrize,
  type CatalogRules,
} from './records'

export const sorts = [
  { id: 0, value: '', title: 'catalog.common.sort.reset' },
  { id: 1, value: 'price', title: 'catalog.common.sort.price' },
  { id: 2, value: 'name', title: 'catalog.common.sort.name' },
  { id: 3, value: 'popularity', title: 'catalog.common.sort.popularity' },
]

interface PrizeList {
  items: CatalogPrize[]
  categories?: { id: Id; title: string }[]
  pagination?: Pagination
}

/** Reverses the portal's order to show the newest first. */
const newestFirst = (cart: CatalogCart): CatalogCart => ({
  ...cart,
  items: toArray(cart.items, { price: 0, quantity: 0, cartQuantity: 0 }).reverse(),
})

async function fetchCart(): Promise<CatalogCart | null> {
  const { data } = await portalHttpClient.get<{ data: CatalogCart | null }>('/api/v1/catalog/cart')
  return data.data && newestFirst(data.data)
}

/** The cart in the answer to a change, or loaded again if the answer lacks it. */
const cartAfter = async (sent: CatalogCart | null) => {
  const cart = recordIn(sent)
  return cart ? newestFirst(cart) : fetchCart()
}

const afterOthers = serialQueue()
let changes = 0
let order: Promise<number> | undefined
/** The order that is being placed, if there is one. */
export const runningOrder = () => order

function changeCart<Result>(change: () => Promise<Result>): Promise<Result> {
  changes += 1
  const result = afterOthers(change)
  // The answer may be lost: load the cart again.
  result.catch(() => useCatalogStore().getCart()).catch(() => {})
  return result
}

/** Quantities and prices of the cart, to compare. */
const termsOf = (cart: CatalogCart | null, pendingQuantities: Record<string, number> = {}) =>
  (cart?.items ?? [])
    .map(({ id, price, cartQuantity }) => [
      id,
      pendingQuantities[String(id)] ?? cartQuantity,
      price,
    ])
    .filter(([, quantity]) => quantity)
    .map(String)
    .sort()
    .join('; ')

export const useCatalogStore = defineStore('catalog', {
  state: () => ({
    categories: newFeed<Id>(),
    /** The category shown last, which the cart leads back to. */
    category: 0 as Id,
    sort: { id: 0, order: '' as '' | 'ASC' | 'DESC' },
    cart: null as CatalogCart | null,
    orders: null as CatalogOrder[] | null,
    /** Orders that were opened, by id: a late answer can't replace the one that is shown. */
    openedOrders: {} as Record<string, CatalogOrder>,
    rules: {} as CatalogRules,
  }),
  getters: {
    isInCart() {
      return (id: Id): boolean => {
        const line = this.cart?.items.find((item) => sameId(item.id, id))
        return (this.pendingQuantities[String(id)] ?? line?.cartQuantity ?? 0) > 0
      }
    },
    /** The quantities that the portal doesn't have yet, by the prize's id. */
    pendingQuantities: (): Record<string, number> =>
      Object.fromEntries(
        waitingRequests(useCatalogStore().setQuantity).map(({ query }) => [
          query.id,
          query.quantity,
        ]),
      ),
    /** The quantities and prices that the cart shows. */
    shownTerms(): string {
      return termsOf(this.cart, this.pendingQuantities)
    },
    /** The price after all pending changes. */
    expectedPrice(): number {
      return (this.cart?.items ?? []).reduce(
        (sum, { id, price, cartQuantity }) =>
          sum + price * ((this.pendingQuantities[String(id)] ?? cartQuantity) - cartQuantity),
        this.cart?.totalPrice ?? 0,
      )
    },
  },
  actions: {
    async getList({ category, page }: { category: Id; page: number }): Promise<Page<Id>> {
      const { id, order } = this.sort
      const sort = sorts.find((one) => one.id === id)!.value
      const { data } = await portalHttpClient.get<{ data: Partial<PrizeList> | null }>(
        '/api/v1/catalog',
        {
          params: { page, sort: sort || undefined, order: order || undefined, category },
        },
      )
      this.categories = withCategories(this.categories, data.data?.categories)
      return putPage(prizes.put, data.data)
    },

    /** Choosing the same order again reverses it. */
    chooseSort(id: number) {
      const isTurned = this.sort.id === id && this.sort.order === 'ASC'
      this.sort = { id, order: id === 0 ? '' : isTurned ? 'DESC' : 'ASC' }
      emptyFeed(this.categories)
    },

    async getItem(id: Id): Promise<CatalogPrize> {
      const { data } = await portalHttpClient.get<{ data: { prize: CatalogPrize } }>(
        portalPath`/api/v1/catalog/${id}`,
      )
      const prize = withId(data.data.prize, id)
      prizes.put({ ...prize, isFullRecord: true })
      return prize
    },

    async getCart(): Promise<void> {
      // After pending changes, as the answer could show the cart before them.
      await afterOthers(async () => {})
      const [cached, before] = [this.cart, changes]
      const cart = await fetchCart()
      if (changes === before) this.cart = cart
      // A change started meanwhile has updated the cart, unless it failed.
      else if (!cached && !this.cart) await this.getCart()
    },

    /** Called by the offline queue, whose quantities the cart shows already. Only the latest of a prize is sent. */
    async setQuantity({ id, quantity }: { id: Id; quantity: number }) {
      try {
        await changeCart(async () => {
          if (this.pendingQuantities[String(id)] !== quantity) return
          const { data } = await portalHttpClient.post<{ data: CatalogCart }>(
            portalPath`/api/v1/catalog/${id}`,
            toFormData({ quantity }),
            { ifUnanswered: 'again' },
          )
          this.cart = await cartAfter(data.data)
        })
      } catch (error) {
        // The prize may be sold out or deleted: load it again.
        this.getItem(id)
          .catch(removeGone(prizes, id))
          .catch(() => {})
        throw error
      }
    },

    async clearCart() {
      const cleared = [
        ...(this.cart?.items ?? []),
        ...waitingRequests(this.setQuantity).map(({ query }) => query),
      ]
      await changeCart(async () => {
        const { data } = await portalHttpClient.post<{ data: CatalogCart }>(
          '/api/v1/catalog/cart/clear',
          undefined,
          { ifUnanswered: 'again' },
        )
        // Their pending quantities would add them again. A prize that was added meanwhile stays.
        dropWaiting(this.setQuantity, ({ id }) => cleared.some((item) => sameId(item.id, id)))
        this.cart = await cartAfter(data.data)
      })
    },

    /**
     * Orders the cart as it was shown at the tap, and returns the price. The user may leave the cart meanwhile and
     * order again: it is one order.
     */
    createOrder(shown?: string): Promise<number> {
      return (order ??= this.placeOrder(shown ?? this.shownTerms).finally(
        () => (order = undefined),
      ))
    },
    async placeOrder(shown: string): Promise<number> {
      const { expectedPrice } = this
      const ordered = this.cart?.items ?? []
      await replayQueue(this.$id)
      return changeCart(async () => {
        const present = termsOf(await fetchCart())
        const refuse = () => {
          throw new Refusal(t('catalog.pages.qv-catalog-cart.changed'), 'top')
        }
        // The cart was changed elsewhere. If it is empty, an earlier try may have ordered it.
        if (present && present !== shown) refuse()
        type Order = { totalPrice?: number }
        const placed = await sendOnce<Order, null>('order', {
          content: shown,
          before: () => (present ? null : refuse()),
          write: async () =>
            (await portalHttpClient.post<{ data?: Order }>('/api/v1/catalog/cart')).data.data,
          find: async () => ((await fetchCart())?.items.length === 0 ? {} : undefined),
        })
        // Quantities chosen during the order would fill the cart again.
        dropWaiting(this.setQuantity, ({ id }) => ordered.some((item) => sameId(item.id, id)))
        this.cart = null
        return placed.totalPrice ?? expectedPrice
      })
    },

    async getOrders() {
      const { data } = await portalHttpClient.get<{ data: { items: CatalogOrder[] } | null }>(
        '/api/v1/catalog/orders',
      )
      this.orders = toArray(data.data?.items, { items: [] })
    },
    async getOrder(id: Id) {
      const { data } = await portalHttpClient.get<{ data: CatalogOrder }>(
        portalPath`/api/v1/catalog/orders/${id}`,
      )
      this.openedOrders[String(id)] = coerceTo<CatalogOrder>({ items: [] }, withId(data.data, id))
    },
    async getRules() {
      const { data } = await portalHttpClient.get<CatalogRules>('/api/v1/catalog/rules')
      this.rules = { rulesText: data.rulesText, rulesFile: data.rulesFile }
    },
  },
})
