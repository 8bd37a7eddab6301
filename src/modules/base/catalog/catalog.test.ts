import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { replayStoredRequests } from '@/core/offline/replay'
import { sendQuery } from '@/core/offline/send-query'
import { connectPortalClient } from '@/core/portal/connect'
import { RequestError } from '@/core/portal/http'
import { usePlatformStore } from '@/core/portal/platform'
import { setCurrentRouter } from '@/core/router/current'
import { useAuthStore } from '@/core/session/auth'
import { provideStores } from '@/core/store/actions'
import { t } from '@/core/texts'
import { answerWith } from '@/test-portal'
import { addingLimit, cartWarning } from './cart-line'
import type { CatalogCartItem } from './records'
import { useCatalogStore } from './store'

const piece = (more: Partial<CatalogCartItem> = {}): CatalogCartItem => ({
  id: 1,
  title: 'Кружка',
  image: null,
  price: 20,
  quantity: 30,
  cartQuantity: 1,
  available: true,
  cartAvailable: true,
  ...more,
})

test.each([
  ['the last points are spent', {}, 1, 80, [false, undefined]],
  ['one point is missing', {}, 1, 81, [true, 'tooltip_score']],
  ['the stock is used up', { quantity: 3 }, 3, 0, [true, 'tooltip_quantity_limit']],
  ['none is left', { quantity: 0 }, 1, 0, [true, undefined]],
  ['it was withdrawn', { available: false }, 1, 0, [true, undefined]],
  ['the portal allows no more', { cartAvailable: false }, 1, 0, [true, undefined]],
])('limit for adding a piece: %s', (_, more, count, expectedPrice, expected) => {
  const limit = addingLimit({ item: piece(more), count, score: 100, expectedPrice })
  expect([limit.isReached, limit.reason?.split('.').at(-1)]).toEqual(expected)
})

test.each([
  [{ quantity: 0, priceChanged: true }, 'no_quantity'],
  [{ priceChanged: true, available: false }, 'price'],
  [{ quantity: 1, quantityChanged: true }, 'quantity_changed'],
  [{ available: false, quantity: 5 }, 'deleted'],
  [{ quantity: 10 }, 'quantity_left'],
  [{ quantity: 11 }, undefined],
])('a cart line with %j warns of %s', (more, name) => {
  const warning = cartWarning({ item: piece(more), count: 1, score: 100, expectedPrice: 0 })
  expect(warning?.split('warning_')[1]).toBe(name)
})

beforeEach(() => {
  connectPortalClient()
  setCurrentRouter(createRouter({ history: createMemoryHistory(), routes: [] }))
  provideStores({ catalog: async () => useCatalogStore })
  usePlatformStore().$patch({ baseUrl: 'https://portal.example' })
  useAuthStore().$patch({ token: 'a', userId: 1 })
})

test('quick taps show the new quantity at once and send only the last one; a refusal reverts it', async () => {
  const store = useCatalogStore()
  store.cart = { score: 100, items: [piece()], totalPrice: 20, valid: true }
  const cart = (count: number) => ({
    score: 100,
    items: [piece({ cartQuantity: count })],
    totalPrice: 20 * count,
    valid: true,
  })
  const requests = answerWith({
    'POST /api/v1/catalog/1': async ({ data }) => {
      const count = Number(data.get('quantity'))
      return count > 4 ? { status: 403 } : { data: { data: cart(count) } }
    },
    'POST /api/v1/catalog/cart/clear': { data: { data: { items: [], totalPrice: 0 } } },
    'POST /api/v1/catalog/cart': { data: { data: { totalPrice: 80 } } },
    'GET /api/v1/catalog/cart': { data: { data: cart(4) } },
  })
  const taps = [2, 3, 4].map((quantity) => setQuantity(quantity))
  expect(store.expectedPrice).toBe(80)
  await Promise.all(taps)
  expect(requests.map(({ data }) => data.get('quantity'))).toEqual(['4'])
  await expect(setQuantity(5)).rejects.toThrow('403')
  expect([store.expectedPrice, store.pendingQuantities]).toEqual([80, {}])

  // A pending quantity doesn't fill the cart again after it was emptied or ordered.
  await Promise.all([setQuantity(3), store.clearCart()])
  expect(store.cart?.items).toEqual([])
  store.cart = cart(4)
  await Promise.all([store.createOrder(), setQuantity(3)])
  expect([store.cart, store.pendingQuantities]).toEqual([null, {}])
})

test('a cart requested before a change or an order does not overwrite the newer one', async () => {
  const store = useCatalogStore()
  const cart = (count: number) => ({
    score: 100,
    items: count ? [piece({ cartQuantity: count })] : [],
    totalPrice: 20 * count,
    valid: true,
  })
  const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
  store.cart = cart(1)
  let stored = 1
  answerWith({
    'POST /api/v1/catalog/1': async () => {
      await later(5)
      stored = 2
      return { data: { data: cart(stored) } }
    },
    'POST /api/v1/catalog/cart': async () => ({ data: { data: { totalPrice: 40 } } }),
    'GET /api/v1/catalog/cart': async () => {
      const data = cart(stored)
      await later(15)
      return { data: { data } }
    },
  })
  await Promise.all([setQuantity(2), store.getCart()])
  expect(store.cart?.items[0]?.cartQuantity).toBe(2)
  const read = store.getCart()
  await later(1)
  await store.createOrder()
  await read
  expect(store.cart).toBeNull()
})

test('an order without an answer counts as placed if the portal has emptied the cart', async () => {
  const store = useCatalogStore()
  const cart = { score: 100, items: [piece()], totalPrice: 20, valid: true }
  store.cart = cart
  const left = { ...cart }
  answerWith({
    'POST /api/v1/catalog/cart': { status: 504 },
    'GET /api/v1/catalog/cart': async () => ({ data: { data: left } }),
  })
  await expect(store.createOrder()).rejects.toThrow('504')
  left.items = []
  expect(await store.createOrder()).toBe(20)
})

test('an order is placed once, and only as the user has seen it, also after a failed try', async () => {
  const store = useCatalogStore()
  const cart = { score: 100, items: [piece()], totalPrice: 20, valid: true }
  const present = { ...cart }
  let isDown = true
  const requests = answerWith({
    'POST /api/v1/catalog/cart': async () =>
      isDown ? { status: 503 } : { data: { data: { totalPrice: 30 } } },
    'GET /api/v1/catalog/cart': async () => ({ data: { data: present } }),
  })
  await store.getCart()
  const { shownTerms } = store
  await expect(store.createOrder()).rejects.toThrow('503')
  isDown = false
  present.items = [piece({ price: 30 })]
  await expect(store.createOrder()).rejects.toThrow(t('catalog.pages.qv-catalog-cart.changed'))
  await vi.waitFor(() => expect(store.cart?.items[0]?.price).toBe(30))
  // The new price came between the tap and the order.
  await expect(store.createOrder(shownTerms)).rejects.toThrow(
    t('catalog.pages.qv-catalog-cart.changed'),
  )
  requests.length = 0
  // The user has left the cart meanwhile and come back.
  expect(await Promise.all([store.createOrder(), store.createOrder()])).toEqual([30, 30])
  expect(requests.filter(({ method }) => method === 'POST')).toHaveLength(1)
})

test('a prize that is added while the cart is being cleared stays', async () => {
  const store = useCatalogStore()
  const cart = (items: CatalogCartItem[]) => ({ score: 100, items, totalPrice: 20, valid: true })
  store.cart = cart([piece()])
  answerWith({
    'POST /api/v1/catalog/cart/clear': { data: { data: cart([]) } },
    'POST /api/v1/catalog/2': { data: { data: cart([piece({ id: 2 })]) } },
    'GET /api/v1/catalog/cart': { data: { data: cart([]) } },
  })
  await Promise.all([store.clearCart(), setQuantity(1, 2)])
  expect(store.cart.items.map(({ id }) => id)).toEqual([2])
})

test.each([
  ['a newer one', 3, () => setQuantity(3)],
  ['the cart is emptied', 0, () => useCatalogStore().clearCart()],
  ['the order', 0, () => useCatalogStore().createOrder()],
])('a quantity without an answer isn’t sent again after %s', async (_, expected, goOn) => {
  let count = 1
  const cart = () => ({
    score: 100,
    items: count ? [piece({ cartQuantity: count })] : [],
    totalPrice: 20 * count,
    valid: true,
  })
  const empty = async () => {
    count = 0
    return { data: { data: cart() } }
  }
  let lose = () => {}
  const lost = new Promise<void>((resolve) => (lose = resolve))
  const requests = answerWith({
    'POST /api/v1/catalog/1': async ({ data }) => {
      if (requests.length === 1) await lost.then(() => Promise.reject(new RequestError('Lost')))
      count = Number(data.get('quantity'))
      return { data: { data: cart() } }
    },
    'POST /api/v1/catalog/cart/clear': empty,
    'POST /api/v1/catalog/cart': empty,
    'GET /api/v1/catalog/cart': async () => ({ data: { data: cart() } }),
  })
  useCatalogStore().cart = cart()
  const first = setQuantity(2)
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  const next = goOn()
  lose()
  await Promise.allSettled([first, next])
  await replayStoredRequests()
  expect(count).toBe(expected)
})

test('quantities that wait are sent before the order, which is refused if the user hasn’t seen their prize in the cart', async () => {
  const counts = new Map([[1, 1]])
  const cart = () => ({
    score: 100,
    items: [...counts].map(([id, cartQuantity]) => piece({ id, cartQuantity })),
    totalPrice: 20,
    valid: true,
  })
  let isDown = true
  const set = (id: number) => async (request: { data?: FormData }) => {
    if (isDown) return { status: 503 }
    counts.set(id, Number(request.data!.get('quantity')))
    return { data: { data: cart() } }
  }
  answerWith({
    'POST /api/v1/catalog/1': set(1),
    'POST /api/v1/catalog/2': set(2),
    'POST /api/v1/catalog/cart': async () => {
      counts.clear()
      return { data: { data: { totalPrice: 80 } } }
    },
    'GET /api/v1/catalog/cart': async () => ({ data: { data: cart() } }),
  })
  const store = useCatalogStore()
  await store.getCart()
  await setQuantity(3).catch(() => {})
  await expect(store.createOrder()).rejects.toThrow(t('catalog.pages.qv-catalog-cart.changed'))
  await setQuantity(1, 2).catch(() => {})
  isDown = false
  await expect(store.createOrder()).rejects.toThrow(t('catalog.pages.qv-catalog-cart.changed'))
  expect([...counts]).toEqual([
    [1, 3],
    [2, 1],
  ])
  await vi.waitFor(() => expect(store.cart?.items).toHaveLength(2))
  expect(await store.createOrder()).toBe(80)
  expect(store.cart).toBeNull()
})
const setQuantity = (quantity: number, id = 1) =>
  sendQuery('post', useCatalogStore().setQuantity, { id, quantity }, { isDurable: true })
