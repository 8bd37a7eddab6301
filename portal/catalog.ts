import {
  findById,
  notFound,
  paged,
  portalModule,
  readForm,
  refuse,
  say,
  signedIn,
  type Call,
} from './http'
import type { Person } from './people'
import type { Texts } from './texts'
import { daysAgo } from './times'

interface Prize {
  id: number
  title: string
  category: number
  price: number
  quantity: number
  /** Name of a drawing in pictures.ts. */
  picture: string
  characteristics?: string
  text?: string
  orders: number
  /** No longer sold; carts and orders may still contain it. */
  isWithdrawn?: boolean
}

interface CartLine {
  prize: number
  count: number
  /** The price when the prize was added. */
  price: number
}

interface Order {
  id: number
  person: number
  status: string
  date: Date
  lines: CartLine[]
  comment?: string
}

export interface CatalogWorld {
  prizes: Prize[]
  /** By the person's id, oldest first. */
  carts: Map<number, CartLine[]>
  orders: Order[]
}

const categories: { id: number; title: Texts }[] = [
  { id: 1, title: { ru: 'Для дома', en: 'For home', ky: 'Үй үчүн', uz: 'Uy uchun' } },
  { id: 2, title: { ru: 'Для отдыха', en: 'Leisure', ky: 'Эс алуу үчүн', uz: 'Dam olish uchun' } },
  {
    id: 3,
    title: {
      ru: 'С нашим маяком',
      en: 'Our brand',
      ky: 'Биздин белги менен',
      uz: 'Brendimiz bilan',
    },
  },
  { id: 4, title: { ru: 'Впечатления', en: 'Experiences', ky: 'Таасирлер', uz: 'Taassurotlar' } },
]

const rulesText =
  '<p>Призы получают сотрудники, которые работают в компании больше трёх месяцев.</p><ul><li>Заказ подтверждает администратор в течение двух рабочих дней.</li><li>Приз можно забрать в офисе или получить с доставкой в магазин.</li><li>Баллы возвращаются, если заказ отменён.</li></ul>'

const row = (
  category: number,
  title: string,
  picture: string,
  price: number,
  quantity: number,
  more: Partial<Prize> = {},
): Omit<Prize, 'id' | 'orders'> => ({ category, title, picture, price, quantity, ...more })

export function exampleCatalog(people: Person[]): CatalogWorld {
  const prizes = [
    row(3, 'Термокружка «Маяк»', 'mug', 60, 24, {
      characteristics: '<p>Сталь, 450 мл, держит тепло шесть часов</p>',
      text: '<p>Кружка, с которой не страшна ни утренняя электричка, ни ночная инвентаризация.</p>',
    }),
    row(1, 'Плед из мягкого флиса', 'blanket', 120, 3, {
      characteristics: '<p>150 × 200 см, стирка при 30°</p>',
      text: '<p>Тот самый плед с витрины: большой, тёплый и не линяет.</p>',
    }),
    row(2, 'Беспроводные наушники', 'headphones', 900, 5),
    row(3, 'Зонт-трость в цветах компании', 'umbrella', 150, 11),
    row(1, 'Набор полотенец <b>«Прибой»</b>', 'towels', 90, 40),
    row(4, 'Билеты в кино для двоих', 'tickets', 80, 60),
    row(2, 'Рюкзак для поездок выходного дня', 'backpack', 340, 8),
    row(3, 'Блокнот и ручка', 'notebook', 25, 0),
    row(4, 'Сертификат на мастер-класс по керамике', 'certificate', 220, 2),
    row(1, 'Ароматическая свеча', 'candle', 45, 17),
    row(2, 'Настольная игра для большой компании', 'game', 130, 9),
    row(4, 'Лишний выходной', 'sun', 1500, 1),
    ...Array.from({ length: 14 }, (_, i) =>
      row(1 + (i % 3), `Подарочная карта на ${(i + 1) * 500} ₽`, 'certificate', (i + 1) * 50, 30),
    ),
  ].map((prize, i) => ({ ...prize, id: i + 1, orders: (i * 37) % 50 }))
  const me = people[0]!.id
  return {
    prizes,
    carts: new Map([[me, [{ prize: 5, count: 1, price: 80 }]]]),
    orders: [
      {
        id: 118,
        person: me,
        status: 'delivering',
        date: daysAgo(4),
        lines: [
          { prize: 1, count: 2, price: 60 },
          { prize: 8, count: 1, price: 25 },
          { prize: 10, count: 1, price: 45 },
        ],
        comment: 'Заберите в кабинете 214, с девяти до шести.',
      },
      {
        id: 97,
        person: me,
        status: 'canceled',
        date: daysAgo(400),
        lines: [{ prize: 2, count: 1, price: 120 }],
      },
    ],
  }
}

export const catalog = portalModule()

const image = ({ picture }: Prize) => ({ id: `prize-${picture}`, name: `${picture}.svg` })
const prizeOf = (c: Call, id: number) => c.var.world.catalog.prizes.find((prize) => prize.id === id)
const offered = (c: Call) => c.var.world.catalog.prizes.filter(({ isWithdrawn }) => !isWithdrawn)

function card(prize: Prize) {
  const { id, title, price, quantity } = prize
  return { id, title, price, quantity, cartAvailable: id !== 12, image: image(prize) }
}

function cartOf(c: Call, me: Person) {
  const lines = c.var.world.catalog.carts.get(me.id) ?? []
  const items = lines.map(({ prize: id, count, price }) => {
    const prize = prizeOf(c, id)!
    return {
      ...card(prize),
      title: prize.title.replace(/<[^>]*>/g, ''),
      cartQuantity: count,
      available: !prize.isWithdrawn,
      priceChanged: price !== prize.price,
      quantityChanged: count > prize.quantity,
    }
  })
  const totalPrice = items.reduce((sum, { price, cartQuantity }) => sum + price * cartQuantity, 0)
  const isInStock = items.every(
    ({ available, quantity, cartQuantity }) => available && cartQuantity <= quantity,
  )
  return {
    score: me.balance,
    items,
    totalQuantity: items.reduce((sum, { cartQuantity }) => sum + cartQuantity, 0),
    totalPrice,
    valid: items.length > 0 && isInStock && totalPrice <= me.balance,
  }
}

function orderRecord(c: Call, { id, status, date, lines, comment }: Order) {
  const items = lines.map(({ prize, count, price }) => {
    const found = prizeOf(c, prize)!
    return {
      id: prize,
      title: found.title.replace(/<[^>]*>/g, ''),
      image: image(found),
      quantity: count,
      price,
    }
  })
  const totalPrice = items.reduce((sum, { price, quantity }) => sum + price * quantity, 0)
  return { id, status, date: String(Math.floor(date.getTime() / 1000)), items, totalPrice, comment }
}

catalog.get('/api/v1/catalog', (c) => {
  signedIn(c)
  const { category, sort, order } = c.req.query()
  const compare: Record<string, (a: Prize, b: Prize) => number> = {
    price: (a, b) => a.price - b.price,
    name: (a, b) => a.title.localeCompare(b.title, 'ru'),
    popularity: (a, b) => b.orders - a.orders,
  }
  const chosen = offered(c)
    .filter((prize) => !Number(category) || prize.category === Number(category))
    .sort(compare[sort ?? ''] ?? ((a, b) => a.id - b.id))
  if (order === 'DESC') chosen.reverse()
  const { items, pagination } = paged(c, chosen, 12)
  return c.json({
    data: {
      items: items.map(card),
      categories: categories.map(({ id, title }) => ({ id, title: say(c, title) })),
      pagination,
    },
  })
})

catalog.get('/api/v1/catalog/cart', (c) => c.json({ data: cartOf(c, signedIn(c)) }))

catalog.post('/api/v1/catalog/cart/clear', (c) => {
  const me = signedIn(c)
  c.var.world.catalog.carts.delete(me.id)
  return c.json({ data: cartOf(c, me) })
})

catalog.post('/api/v1/catalog/cart', (c) => {
  const me = signedIn(c)
  const { catalog } = c.var.world
  const { valid, totalPrice } = cartOf(c, me)
  if (!valid) {
    return refuse(c, 400, {
      ru: 'Проверьте корзину: не хватает баллов или призов',
      en: 'Check the cart: points or prizes are missing',
      ky: 'Себетти текшериңиз: упай же сыйлык жетишсиз',
      uz: 'Savatni tekshiring: ball yoki sovg‘a yetarli emas',
    })
  }
  const lines = catalog.carts.get(me.id)!.map((line) => {
    const prize = prizeOf(c, line.prize)!
    prize.quantity -= line.count
    return { ...line, price: prize.price }
  })
  me.balance -= totalPrice
  const id = Math.max(...catalog.orders.map((order) => order.id)) + 1
  const order = { id, person: me.id, status: 'new', date: new Date(), lines }
  catalog.orders.unshift(order)
  catalog.carts.delete(me.id)
  return c.json({ data: orderRecord(c, order) })
})

catalog.get('/api/v1/catalog/orders', (c) => {
  const me = signedIn(c)
  const orders = c.var.world.catalog.orders.filter(({ person }) => person === me.id)
  const { items, pagination } = paged(c, orders)
  return c.json({ data: { items: items.map((order) => orderRecord(c, order)), pagination } })
})

catalog.get('/api/v1/catalog/orders/:id', (c) => {
  const me = signedIn(c)
  const order = c.var.world.catalog.orders.find(
    ({ id, person }) => id === Number(c.req.param('id')) && person === me.id,
  )
  return order ? c.json({ data: orderRecord(c, order) }) : refuse(c, 404, notFound)
})

catalog.get('/api/v1/catalog/rules', (c) => {
  signedIn(c)
  return c.json({ rulesText, rulesFile: null })
})

catalog.get('/api/v1/catalog/:id', (c) => {
  signedIn(c)
  const prize = findById(c, offered(c))
  const category = categories.find(({ id }) => id === prize.category)!
  return c.json({
    data: {
      prize: {
        ...card(prize),
        gallery: prize.id % 3 === 0 ? [] : [image(prize), { id: 'prize-gift', name: 'gift.svg' }],
        category: { title: say(c, category.title) },
        characteristics: prize.characteristics,
        text: prize.text,
        rulesText: prize.price >= 200 ? rulesText : null,
      },
    },
  })
})

catalog.post('/api/v1/catalog/:id', async (c) => {
  const me = signedIn(c)
  const count = Number((await readForm(c)).text('quantity'))
  const prize = findById(c, count > 0 ? offered(c) : c.var.world.catalog.prizes)
  const { carts } = c.var.world.catalog
  const lines = carts.get(me.id) ?? []
  const known = lines.find((line) => line.prize === prize.id)
  if (count > prize.quantity) {
    return refuse(c, 400, {
      ru: 'Столько призов не осталось',
      en: 'There aren’t so many left',
      ky: 'Мынча сыйлык калган жок',
      uz: 'Buncha sovg‘a qolmagan',
    })
  }
  if (known) known.count = count
  else lines.push({ prize: prize.id, count, price: prize.price })
  carts.set(
    me.id,
    lines.filter((line) => line.count > 0),
  )
  return c.json({ data: cartOf(c, me) })
})
