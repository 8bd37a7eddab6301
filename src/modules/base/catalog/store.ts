import { defineStore } from 'pinia'
import { serialQueue } from '@/core/serial-queue'
import { sendOnce } from '@/core/offline/send-once'
import { dropWaiting } from '@/core/offline/waiting'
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

/** Newest first, as the portal sends the oldest first. */
const newestFirst = (cart: CatalogCart): CatalogCart => ({
  ...cart,
  items: toArray(cart.items, { price: 0, quantity: 0, cartQuantity: 0 }).reverse(),
})

async function fetchCart(): Promise<CatalogCart | null> {
  const { data } = await portalHttpClient.get<{ data: CatalogCart | null }>('/api/v1/catalog/cart')
  return data.data && newestFirst(data.data)
}

/** The cart that a change is answered with, or as the portal has it after it. */
const cartAfter = async (sent: CatalogCart | null) => {
  const cart = recordIn(sent)
  return cart ? newestFirst(cart) : fetchCart()
}

const afterOthers = serialQueue()
let changes = 0

function changeCart<Result>(change: () => Promise<Result>): Promise<Result> {
  changes += 1
  const result = afterOthers(change)
  // An answer may have got lost: only the portal knows what the cart holds by now.
  result.catch(() => useCatalogStore().getCart()).catch(() => {})
  return result
}

/** What is bought, at which price. */
const termsOf = (cart: CatalogCart | null) =>
  String(
    cart?.items.map(({ id, price, cartQuantity }) => `${id}: ${cartQuantity} x ${price}`).sort(),
  )

/** What was tapped on a line that was just leaving the cart doesn't put its prize back. */
function withoutLines(wanted: Record<string, number>, cart: CatalogCart | null) {
  const left = new Set(cart?.items.map(({ id }) => String(id)))
  return Object.fromEntries(Object.entries(wanted).filter(([id]) => !left.has(id)))
}

export const useCatalogStore = defineStore('catalog', {
  state: () => ({
    categories: newFeed<Id>(),
    /** The one that was last looked at: the cart leads back to it. */
    category: 0 as Id,
    sort: { id: 0, order: '' as '' | 'ASC' | 'DESC' },
    cart: null as CatalogCart | null,
    /** Counts on their way to the portal, by the prize's id. */
    wanted: {} as Record<string, number>,
    orders: null as CatalogOrder[] | null,
    order: null as CatalogOrder | null,
    rules: {} as CatalogRules,
  }),
  getters: {
    isInCart: (state) => (id: Id) => Boolean(state.cart?.items.some((item) => sameId(item.id, id))),
    /** What the cart will cost once the portal has taken every change. */
    expectedPrice: (state) =>
      (state.cart?.items ?? []).reduce(
        (sum, { id, price, cartQuantity }) =>
          sum + price * ((state.wanted[String(id)] ?? cartQuantity) - cartQuantity),
        state.cart?.totalPrice ?? 0,
      ),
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

    /** The same order once more turns it round. */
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
      // Read beside a change, it could tell of the cart before it.
      await afterOthers(async () => {})
      const [cached, before] = [this.cart, changes]
      const cart = await fetchCart()
      if (changes === before) this.cart = cart
      // A change that began meanwhile has brought a newer one, unless it failed.
      else if (!cached && !this.cart) await this.getCart()
    },

    /**
     * The number of pieces that the cart is to hold, shown before the portal answers. What was
     * overtaken meanwhile isn't sent.
     */
    async setQuantity({ id, quantity }: { id: Id; quantity: number }) {
      const key = String(id)
      this.wanted[key] = quantity
      try {
        await changeCart(async () => {
          if (this.wanted[key] !== quantity) return
          const { data } = await portalHttpClient.post<{ data: CatalogCart }>(
            portalPath`/api/v1/catalog/${id}`,
            toFormData({ quantity }),
            { ifUnanswered: 'again' },
          )
          this.cart = await cartAfter(data.data)
        })
      } catch (error) {
        // Its last piece may have gone to somebody else, or the prize itself may be gone.
        this.getItem(id)
          .catch(removeGone(prizes, id))
          .catch(() => {})
        throw error
      } finally {
        if (this.wanted[key] === quantity) delete this.wanted[key]
      }
    },

    /** Counts that still wait would put their prizes back. */
    async clearCart() {
      this.wanted = {}
      dropWaiting(this.setQuantity)
      await changeCart(async () => {
        const { data } = await portalHttpClient.post<{ data: CatalogCart }>(
          '/api/v1/catalog/cart/clear',
        )
        this.wanted = withoutLines(this.wanted, this.cart)
        this.cart = await cartAfter(data.data)
      })
    },

    /** The whole cart as one order; tells its price. Only an accepted order empties the cart. */
    createOrder(): Promise<number> {
      // It is bought as it stands there.
      dropWaiting(this.setQuantity)
      return changeCart(async () => {
        const { items = [], totalPrice = 0 } = this.cart ?? {}
        type Order = { totalPrice?: number }
        const order = await sendOnce<Order, null>('order', {
          content: items.map(({ id, cartQuantity }) => [id, cartQuantity]),
          write: async () => {
            // Prices change, and another phone may fill the cart: nobody pays for what they haven't seen.
            if (termsOf(await fetchCart()) !== termsOf(this.cart))
              throw new Refusal(t('catalog.pages.qv-catalog-cart.changed'), 'top')
            return (await portalHttpClient.post<{ data?: Order }>('/api/v1/catalog/cart')).data.data
          },
          find: async () => ((await fetchCart())?.items.length === 0 ? {} : undefined),
        })
        this.wanted = withoutLines(this.wanted, this.cart)
        this.cart = null
        return order.totalPrice ?? totalPrice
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
      this.order = coerceTo<CatalogOrder>({ items: [] }, data.data)
    },
    async getRules() {
      const { data } = await portalHttpClient.get<CatalogRules>('/api/v1/catalog/rules')
      this.rules = { rulesText: data.rulesText, rulesFile: data.rulesFile }
    },
  },
})
