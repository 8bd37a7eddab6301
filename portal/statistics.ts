import { notFound, paged, portalModule, refuse, signedIn } from './http'
import type { Person } from './people'
import { hoursAgo, wallClock } from './times'

export const statistics = portalModule()

/** The app has its own titles for the empty ones. */
const scoreTypes = [
  { type: 'score', title: '' },
  { type: 'karma', title: '' },
  { type: 'payment', title: '' },
  { type: 'catalogScore', title: 'Баллы для подарков' },
]

/** Changes of a person's points, newest first. */
const causes: Record<string, [message: string, amount: number][]> = {
  score: [
    ['Пройден урок «Как рассказать о товаре» в разделе <a href="/study/lessons">«Уроки»</a>', 25],
    ['Тест «Стандарты сервиса» сдан с первой попытки', 60],
    ['Завершён этап квеста «Первые сто дней»', 80],
    ['Тренажёр «Трудный покупатель»: верных ответов 9 из 10', 45],
    ['Пройден урок «Текстиль: состав и уход»', 25],
    ['Просрочен тест «Охрана труда»', -20],
    ['Победа в <a href="/brainbattle">битве знаний</a>', 15],
  ],
  karma: [
    ['Коллега поблагодарил вас: <a href="/stars">звезда «За помощь»</a>', 5],
    ['Ваш комментарий понравился десяти коллегам', 3],
    ['Опубликована запись в блоге', 4],
    ['Запись удалена модератором', -2],
  ],
  payment: [],
  catalogScore: [
    ['Квартальная премия баллами', 200],
    ['Подарок «Плед с маяком»', -120],
    ['Предложенная идея принята', 150],
    ['Подарок «Термокружка»', -60],
  ],
}

/** Entries that add up to the person's points. */
function history(type: string, total: number) {
  const list = causes[type] ?? []
  const entries: { id: number; date: string; message: string; amount: number }[] = []
  let left = list.length ? total : 0
  for (let i = 0; left > 0; i += 1) {
    const [message, amount] = list[i % list.length]!
    const date = hoursAgo(i * 31 + 5)
    const counted = Math.min(amount, left)
    entries.push({ id: i + 1, date: wallClock(date), message, amount: counted })
    left -= counted
  }
  return entries
}

function points({ score, karma, balance }: Person, type: string): number {
  return { score, karma, catalogScore: balance }[type] ?? 0
}

statistics.get('/api/v1/user/:id/statistics', (c) => {
  const me = signedIn(c)
  if (c.req.param('id') !== String(me.id)) return refuse(c, 404, notFound)
  const type = c.req.query('type')
  if (!type) return c.json({ scoreTypes })
  return c.json({ scoreTypes, ...paged(c, history(type, points(me, type))) })
})
