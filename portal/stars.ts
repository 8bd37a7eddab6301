import {
  notFound,
  pagedInOrder,
  portalModule,
  readForm,
  refuse,
  seconds,
  signedIn,
  type Call,
} from './http'
import { fullName, type Person } from './people'
import type { Texts } from './texts'
import { day, daysAgo, inDays } from './times'
import { personOf, personSummary, userAvatar } from './users'
import { asMarkup } from './writing'

interface Award {
  id: number
  /** The nomination's type. */
  nomination: string
  personId: number
  authorId: number
  kind: string
  date: Date
  text: string
}

interface Nomination {
  type: string
  title: string
  isVisibleReward: boolean
  countAwardedPlaces: number
  /** The permanent one has neither date. */
  start?: Date
  finish?: Date
}

export interface StarsWorld {
  nominations: Nomination[]
  /** Oldest first. */
  awards: Award[]
}

interface Kind {
  id: number
  name: string
  title: string
  value: number
  /** The limit per person and month; undefined means none. */
  limit?: number
  description: string
}

const kinds: Kind[] = [
  { id: 1, name: 'thanks', title: 'Спасибо', value: 10, description: '' },
  {
    id: 2,
    name: 'team',
    title: 'Плечо коллеги',
    value: 20,
    limit: 5,
    description: 'За помощь, о которой не просили.',
  },
  {
    id: 3,
    name: 'idea',
    title: 'Светлая идея',
    value: 30,
    limit: 3,
    description: 'За мысль, после которой всем стало проще.',
  },
  {
    id: 4,
    name: 'buoy',
    title: 'Спасательный круг',
    value: 40,
    limit: 2,
    description: 'За смену, которую спас один человек.',
  },
  {
    id: 5,
    name: 'hero',
    title: 'Звезда месяца',
    value: 100,
    limit: 1,
    description: 'Одна в месяц. Выбирайте <b>сердцем</b>.',
  },
  {
    id: 6,
    name: 'slip',
    title: 'Ой!',
    value: -5,
    limit: 1,
    description: 'Без обид: бывает с каждым.',
  },
]

const reasons = [
  'За помощь с поставкой после смены. Иначе мы бы закончили в полночь.',
  'За спокойный разговор с очень сердитым покупателем. Ушёл с новой лампой и улыбкой!',
  'За ценники под углом: их наконец видно с прохода.',
  'За чай, терпение и ответ на мой сотый вопрос о возвратах.',
  'За урок складывания коробок. Теперь склад дышит.',
  'За найденную ошибку в накладной: нас ждало море из трёхсот полотенец.',
  'За смену в свой выходной, когда половина магазина заболела.',
  'За витрину, у которой фотографируются прохожие.',
  'За новичка, которого довели за руку от двери до первой продажи.',
  'За самую понятную инструкцию к кассе: https://bereg.example/study/test/e3r84utn6qa29ho5',
  'За тарелку, снятую с производства три года назад и всё-таки найденную.',
  'Просто за то, что рядом с вами в смене всегда светло.',
]

export function exampleStars(people: Person[]): StarsWorld {
  const nominations: Nomination[] = [
    { type: 'default', title: 'Каждый день', isVisibleReward: true, countAwardedPlaces: 3 },
    {
      type: 'service',
      title: 'Сердце сервиса',
      isVisibleReward: false,
      countAwardedPlaces: 3,
      start: daysAgo(12),
      finish: inDays(9),
    },
    {
      type: 'autumn',
      title: 'Осенний рывок',
      isVisibleReward: false,
      countAwardedPlaces: 5,
      start: daysAgo(75),
      finish: daysAgo(30),
    },
  ]
  const members = people.filter(
    ({ deleted, position }) => !deleted && position !== 'Проверка приложения',
  )
  const awards: Omit<Award, 'id'>[] = []
  const give = (nomination: string, personId: number, authorId: number, i: number, date: Date) => {
    const kind = kinds[(i * 7 + personId) % 5]!.name
    if (personId !== authorId)
      awards.push({
        nomination,
        personId,
        authorId,
        kind,
        date,
        text: reasons[i % reasons.length]!,
      })
  }
  // A few people get many awards, most get some.
  for (let i = 0; i < 120; i++) {
    const place = Math.floor((((i * 37) % 100) / 100) ** 1.4 * members.length)
    const person = members[(place * 5 + 2) % members.length]!
    const author = members[(i * 11 + 3) % members.length]!
    give('default', person.id, author.id, i, daysAgo(1.5 + ((i * 13) % 118)))
    if (i % 4 === 0) give('service', person.id, author.id, i + 5, daysAgo(1.5 + ((i * 3) % 10)))
    if (i % 3 === 0) give('autumn', person.id, author.id, i + 2, daysAgo(31 + ((i * 7) % 42)))
  }
  awards.push(
    {
      nomination: 'default',
      personId: 11,
      authorId: 1,
      kind: 'buoy',
      date: daysAgo(0.06),
      text: 'Тимур, спасибо за утро без паники!',
    },
    {
      nomination: 'default',
      personId: 1,
      authorId: 2,
      kind: 'thanks',
      date: daysAgo(0.2),
      text: 'За график, в котором все выспались.',
    },
  )
  awards.sort((a, b) => a.date.getTime() - b.date.getTime())
  return { nominations, awards: awards.map((award, i) => ({ ...award, id: i + 1 })) }
}

const isOver = ({ finish }: Nomination) => finish !== undefined && finish.getTime() < Date.now()

function nominationOf(c: Call): Nomination {
  const { nominations } = c.var.world.stars
  return nominations.find(({ type }) => type === c.req.query('type')) ?? nominations[0]!
}

const kindOf = ({ kind }: Award) => kinds.find(({ name }) => name === kind)!

function nominationAwards(c: Call): Award[] {
  const { type } = nominationOf(c)
  return c.var.world.stars.awards.filter(({ nomination }) => nomination === type)
}

const members = (c: Call) =>
  c.var.world.people.filter(({ position }) => position !== 'Проверка приложения')

function history(c: Call, award: Award, me: Person) {
  const author = personOf(c, award.authorId)
  const kind = kindOf(award)
  return {
    id: award.id,
    date: seconds(award.date),
    author: { id: author.id, name: fullName(author) },
    reward: {
      id: kind.id,
      title: kind.title,
      image: `${c.var.origin}/picture/award/${kind.name}.svg`,
    },
    text: asMarkup(award.text),
    isEditable: author.id === me.id && Date.now() - award.date.getTime() < 7 * day,
  }
}

const perPerson = 3
const isRecent = ({ date }: Award) => Date.now() - date.getTime() < 30 * day

/** All people, ranked by the points of these awards. */
function ranked(c: Call, awards: Award[], me: Person) {
  const rows = members(c).map((person) => {
    const own = awards.filter(({ personId }) => personId === person.id)
    const given = own.filter((award) => award.authorId === me.id && isRecent(award))
    return {
      ...personSummary(c, person),
      avatar: { ...userAvatar(c, person), userId: person.id, deleted: person.deleted },
      city: { title: person.city },
      email: person.email,
      score: own.reduce((sum, award) => sum + kindOf(award).value, 0),
      place: 0,
      canSearchAndReward: person.id !== me.id && !person.deleted && given.length < perPerson,
      starHistories: own.map((award) => history(c, award, me)),
    }
  })
  rows.sort((a, b) => b.score - a.score)
  return rows.map((row, i) => ({ ...row, place: i + 1 }))
}

function rewardKinds(c: Call, me: Person) {
  const given = nominationAwards(c).filter((award) => award.authorId === me.id && isRecent(award))
  return kinds.map(({ id, name, title, value, limit, description }) => {
    const left = limit ? Math.max(0, limit - given.filter(({ kind }) => kind === name).length) : 0
    return {
      id,
      title,
      value,
      description,
      image: `${c.var.origin}/picture/award/${name}.svg`,
      isDisabled: limit !== undefined && left === 0,
      availableQuantity: left,
    }
  })
}

function personAnswer(c: Call, id: number, me: Person) {
  const rows = ranked(c, nominationAwards(c), me)
  const user = rows.find((row) => row.id === id) ?? refuse(c, 404, notFound)
  const { starHistories: _, ...currentUser } = rows.find((row) => row.id === me.id) ?? user
  return {
    user: { ...user, currentUser },
    rewards: rewardKinds(c, me),
    currentUserIdAdmin: me.isAdministrator,
    isNeedShowText: true,
    isNeedShowMarker: false,
  }
}

/** The current month and the four before it, newest first. */
function months(): Date[] {
  const now = new Date()
  return [0, 1, 2, 3, 4].map((back) => new Date(now.getFullYear(), now.getMonth() - back, 1))
}

export const stars = portalModule()

stars.get('/api/v1/stars/nominationList', (c) => {
  signedIn(c)
  const starNominations = c.var.world.stars.nominations.map(({ start, finish, ...nomination }) => ({
    ...nomination,
    isFinishedNomination: isOver({ ...nomination, finish }),
    start: start && seconds(start),
    finish: finish && seconds(finish),
  }))
  return c.json({ starNominations })
})

stars.get('/api/v1/stars/rating', (c) => {
  const me = signedIn(c)
  const term = (c.req.query('term') ?? '').trim().toLowerCase()
  const rows = ranked(c, nominationAwards(c), me)
  const found = rows.filter((row) => !row.deleted && row.name.toLowerCase().includes(term))
  const { items, pagination } = pagedInOrder(c, found, 10)
  return c.json({
    users: items,
    pagination,
    currentUserRating: rows.find(({ id }) => id === me.id),
  })
})

stars.get('/api/v1/stars/winners', (c) => {
  const me = signedIn(c)
  const nomination = nominationOf(c)
  const periods = months()
  const isMonthly = nomination.type === 'default'
  // By default the last finished month.
  const chosen = periods.findIndex((start) => seconds(start) === c.req.query('periodId'))
  const start = periods[chosen < 0 ? 1 : chosen]!
  const end = new Date(start.getFullYear(), start.getMonth() + 1, 1)
  const awards = nominationAwards(c).filter(
    ({ date }) => !isMonthly || (date >= start && date < end),
  )
  const rows = ranked(c, awards, me).filter(({ score }) => score > 0)
  const shown = c.req.query('show_all') ? rows : rows.slice(0, nomination.countAwardedPlaces)
  const { items, pagination } = pagedInOrder(c, shown, 10)
  return c.json({
    users: items,
    pagination,
    currentUserRating: rows.find(({ id }) => id === me.id) ?? null,
    periodList: isMonthly
      ? periods.map((month) => ({ id: seconds(month), start: seconds(month) }))
      : [],
    status: isMonthly || isOver(nomination) ? 'finished' : 'subtotal',
  })
})

stars.get('/api/v1/stars/rules', (c) => {
  signedIn(c)
  return c.json({
    rules: `<h2>За что дарим</h2><p>За поступок, о котором хочется рассказать. Не за должность и не за стаж.</p>
    <ul>${kinds.map(({ title, value }) => `<li><b>${title}</b> — ${value} баллов</li>`).join('')}</ul>
    <h2>Сколько можно</h2><p>Одному коллеге — не больше трёх наград в месяц. «Звезда месяца» у каждого одна.</p>
    <h2>Когда итоги</h2><p>Первого числа. Трое первых получают сертификат в <a href="/catalog">каталог призов</a>.</p>`,
  })
})

stars.get('/api/v1/stars/user/:id', (c) => {
  const me = signedIn(c)
  return c.json(personAnswer(c, Number(c.req.param('id')), me))
})

const needsText: Texts = {
  ru: 'Напишите, за что награда',
  en: 'Write what the award is for',
  ky: 'Сыйлык эмне үчүн экенин жазыңыз',
  uz: 'Mukofot nima uchunligini yozing',
}
const isLimited: Texts = {
  ru: 'Таких наград у вас больше нет',
  en: 'You have no more awards of this kind',
  ky: 'Мындай сыйлыгыңыз калган жок',
  uz: 'Bunday mukofotingiz qolmadi',
}

function findAward(c: Call, me: Person): Award {
  const award = c.var.world.stars.awards.find(({ id }) => String(id) === c.req.param('id'))
  if (!award || (award.authorId !== me.id && !me.isAdministrator)) return refuse(c, 404, notFound)
  return award
}

function takenAnswer(c: Call, personId: number, me: Person) {
  const { user, rewards } = personAnswer(c, personId, me)
  return c.json({ user, rewards, result: true })
}

stars.post('/api/v1/stars/reward', async (c) => {
  const me = signedIn(c)
  const form = await readForm(c)
  const { user } = personAnswer(c, Number(form.text('user')), me)
  const kind = rewardKinds(c, me).find(({ id }) => String(id) === form.text('reward'))
  const text = form.text('text').trim()
  if (!text) return refuse(c, 400, needsText)
  if (!kind || kind.isDisabled || !user.canSearchAndReward) return refuse(c, 400, isLimited)
  const { awards } = c.var.world.stars
  awards.push({
    id: Math.max(0, ...awards.map(({ id }) => id)) + 1,
    nomination: nominationOf(c).type,
    personId: user.id,
    authorId: me.id,
    kind: kinds.find(({ id }) => id === kind.id)!.name,
    date: new Date(),
    text,
  })
  return takenAnswer(c, user.id, me)
})

stars.post('/api/v1/stars/reward/:id', async (c) => {
  const me = signedIn(c)
  const award = findAward(c, me)
  const form = await readForm(c)
  if (!form.text('text').trim()) return refuse(c, 400, needsText)
  award.text = form.text('text').trim()
  award.kind = kinds.find(({ id }) => String(id) === form.text('reward'))?.name ?? award.kind
  return takenAnswer(c, award.personId, me)
})

stars.post('/api/v1/stars/delete/:id', (c) => {
  const me = signedIn(c)
  const award = findAward(c, me)
  const { stars: world } = c.var.world
  world.awards = world.awards.filter((other) => other !== award)
  return takenAnswer(c, award.personId, me)
})
