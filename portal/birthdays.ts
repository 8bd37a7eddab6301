import {
  findById,
  paged,
  portalModule,
  readForm,
  refuse,
  signedIn,
  takeLike,
  type Call,
} from './http'
import { fullName, type Person } from './people'
import { day, dayOf, hoursAgo, inDays } from './times'
import { personOf, personSummary } from './users'
import { withMentions } from './writing'

interface Congratulation {
  id: number
  /** Whose birthday it is. */
  personId: number
  /** Null: the company. */
  authorId: number | null
  created: Date
  /** HTML. */
  text: string
  likes: Set<number>
}

/** Birthdays and congratulations. */
export interface BirthdaysWorld {
  /** Newest first. */
  congratulations: Congratulation[]
}

const fromCompany =
  '<p>С днём рождения! Пусть в новом году жизни будет больше тёплых дней и людей, ради которых хочется приходить на работу.</p><p>Ваш «Тёплый берег»</p>'

const wishes: [author: number, text: string][] = [
  [
    12,
    'С днём рождения! Пусть касса всегда сходится с первого раза, а отпуск начинается в пятницу 🌞',
  ],
  [
    4,
    'Вы умеете объяснять сложное так, что новички уходят с улыбкой.\nСпасибо за это и с праздником!',
  ],
  [
    16,
    'Поздравляю! На складе вас любят: вы единственная заявка, которую мы собираем без ворчания. Здоровья, сил и лёгких коробок.',
  ],
  [17, 'Пусть каждый день будет похож на новую витрину: светло, красиво и хочется остановиться ✨'],
  [
    7,
    'Благодарю за год, в котором было много работы и ни одного равнодушного дня. С днём рождения!',
  ],
  [2, 'Ура! С днём рождения 🎂 Торт в подсобке, свечи у меня.'],
]

const wishesBefore: [author: number, text: string][] = [
  [21, 'С днём рождения! Желаю смелых идей и времени на каждую.'],
  [14, 'Привет из Казани! Ждём в гости, чай с чак-чаком уже заварен.'],
]

function birthdayOf({ birthday }: Person) {
  const [year, month, date] = birthday.split('-').map(Number) as [number, number, number]
  return { year, month, date }
}

/** Days from today to the nearest birthday, negative for a past one. */
function daysTo(person: Person): number {
  const { month, date } = birthdayOf(person)
  const today = Date.parse(dayOf())
  const year = new Date(today).getUTCFullYear()
  const distances = [year - 1, year, year + 1].map(
    (one) => (Date.UTC(one, month - 1, date) - today) / day,
  )
  return distances.sort((a, b) => Math.abs(a) - Math.abs(b))[0]!
}

/** Colleagues congratulate until so many days after the birthday. */
const lateDays = 14
const windowDays = 30

const periods: Record<string, (days: number) => boolean> = {
  today: (days) => days === 0,
  coming: (days) => days > 0 && days <= windowDays,
  past: (days) => days < 0 && days >= -windowDays,
}

export function exampleBirthdays(people: Person[]): BirthdaysWorld {
  const congratulations: Congratulation[] = []
  const add = (personId: number, authorId: number | null, text: string, hours: number) =>
    congratulations.push({
      id: 0,
      personId,
      authorId,
      text,
      created: hoursAgo(hours),
      likes: new Set([3, 5, 8, 12].slice(0, (personId + congratulations.length) % 4)),
    })
  for (const person of people) {
    const days = daysTo(person)
    if (days > 0 || days < -lateDays) continue
    const hours = -days * 24
    wishes
      .slice(0, 2 + (person.id % 5))
      .filter(([author]) => author !== person.id)
      .forEach(([author, text], i) => add(person.id, author, text, hours + 0.4 + i * 0.7))
    add(person.id, null, fromCompany, hours + 6)
    for (const [author, text] of wishesBefore) add(person.id, author, text, hours + 365 * 24)
  }
  congratulations.sort((a, b) => b.created.getTime() - a.created.getTime())
  return { congratulations: congratulations.map((one, i, all) => ({ ...one, id: all.length - i })) }
}

/** Congratulations to their present birthday. */
function received(c: Call, { id }: Person) {
  return c.var.world.birthdays.congratulations.filter(
    ({ personId, created }) => personId === id && Date.now() - created.getTime() < 180 * day,
  )
}

function canCongratulate(c: Call, person: Person, me: Person): boolean {
  const days = daysTo(person)
  const isTime = days <= 0 && days >= -lateDays
  return isTime && !received(c, person).some(({ authorId }) => authorId === me.id)
}

function birthdayPerson(c: Call, person: Person, me: Person) {
  const { year, month, date } = birthdayOf(person)
  const celebrated = dayOf(inDays(daysTo(person)))
  return {
    ...personSummary(c, person),
    city: { title: person.city },
    age: Number(celebrated.slice(0, 4)) - year,
    birthday: `${String(date).padStart(2, '0')}.${String(month).padStart(2, '0')}`,
    birthdayDay: date,
    birthdayMonth: month,
    birthdayYear: year,
    congratulate: canCongratulate(c, person, me),
    congratulations: received(c, person).length,
  }
}

function peopleOf(c: Call, period: string): Person[] {
  const isIn = periods[period] ?? (() => false)
  return c.var.world.people
    .filter((person) => !person.deleted && isIn(daysTo(person)))
    .sort((a, b) => Math.abs(daysTo(a)) - Math.abs(daysTo(b)))
}

/** For the home page. */
export function birthdaysToday(c: Call, me: Person) {
  const page = paged(c, peopleOf(c, 'today'), 3)
  return {
    users: page.items.map((person) => birthdayPerson(c, person, me)),
    pagination: page.pagination,
  }
}

function votes({ id, likes }: Congratulation, me: Person) {
  return { model: 'birthday/congratulation', id, count: likes.size, vote: Number(likes.has(me.id)) }
}

function congratulation(c: Call, one: Congratulation, me: Person) {
  const author = c.var.world.people.find(({ id }) => id === one.authorId)
  const person = personOf(c, one.personId)
  return {
    id: one.id,
    author: author
      ? { ...personSummary(c, author), url: `${c.var.origin}/profile/${author.id}` }
      : null,
    user: { id: person.id, name: fullName(person) },
    created: one.created.toISOString(),
    text: one.text,
    votes: votes(one, me),
  }
}

const findPerson = (c: Call) => findById(c, c.var.world.people)

export const birthdays = portalModule()

/**
 * The greeting on the person's own birthday, until the notification is read. The app asks at every start, also
 * without a session: that gets no greeting and no error.
 */
birthdays.get('/api/v1/birthday/popup', (c) => {
  if (!c.req.header('Authorization')) return c.json({ notice: null })
  const me = signedIn(c)
  const notice = c.var.world.notices.find(
    ({ personId, event, status }) =>
      personId === me.id && event === 'birthday' && status === 'sent',
  )
  if (!notice) return c.json({ notice: null })
  return c.json({
    notice: { id: notice.id },
    birthdayMessage: {
      title: `${me.firstName}, с днём рождения!`,
      text: '<p>Пусть ветер будет попутным, а берег — тёплым. Коллеги уже написали вам поздравления.</p>',
    },
  })
})

birthdays.get('/api/v1/birthday/tabs', (c) => {
  signedIn(c)
  const titles = {
    ru: ['Сегодня', 'Скоро', 'Недавно'],
    en: ['Today', 'Coming', 'Past'],
    ky: ['Бүгүн', 'Жакында', 'Өткөн'],
    uz: ['Bugun', 'Yaqinda', 'Oʻtgan'],
  }[c.var.language]
  return c.json({ tabs: Object.keys(periods).map((key, i) => ({ key, text: titles[i] })) })
})

birthdays.get('/api/v1/birthday/users', (c) => {
  const me = signedIn(c)
  const page = paged(c, peopleOf(c, c.req.query('period') ?? ''), 12)
  return c.json({ ...page, items: page.items.map((person) => birthdayPerson(c, person, me)) })
})

birthdays.get('/api/v1/birthday/:id/congratulations', (c) => {
  const me = signedIn(c)
  const person = findPerson(c)
  const all = c.var.world.birthdays.congratulations.filter(({ personId }) => personId === person.id)
  const page = paged(c, all, 6)
  return c.json({
    ...page,
    user: birthdayPerson(c, person, me),
    items: page.items.map((one) => congratulation(c, one, me)),
  })
})

birthdays.get('/api/v1/birthday/congratulation/:id', (c) => {
  const me = signedIn(c)
  const found = findById(c, c.var.world.birthdays.congratulations)
  return c.json({ item: congratulation(c, found, me) })
})

birthdays.post('/api/v1/birthday/:id/congratulate', async (c) => {
  const me = signedIn(c)
  const person = findPerson(c)
  const text = (await readForm(c)).text('text')
  if (!text.trim()) {
    return refuse(c, 400, {
      ru: 'Напишите поздравление',
      en: 'Write a congratulation',
      ky: 'Куттуктоо жазыңыз',
      uz: 'Tabrik yozing',
    })
  }
  if (person.id === me.id || !canCongratulate(c, person, me)) {
    return refuse(c, 400, {
      ru: 'Вы уже поздравили этого человека',
      en: 'You have congratulated this person already',
      ky: 'Сиз бул кишини куттуктагансыз',
      uz: 'Siz bu insonni tabriklab boʻlgansiz',
    })
  }
  const { congratulations } = c.var.world.birthdays
  congratulations.unshift({
    id: congratulations.length + 1,
    personId: person.id,
    authorId: me.id,
    created: new Date(),
    text: withMentions(text),
    likes: new Set(),
  })
  return c.json({ result: true })
})

birthdays.post('/api/v1/vote', async (c, next) => {
  const me = signedIn(c)
  const form = await readForm(c)
  const liked = c.var.world.birthdays.congratulations.find(
    ({ id }) => form.text('model') === 'birthday/congratulation' && String(id) === form.text('id'),
  )
  if (!liked) return next()
  await takeLike(c, liked)
  return c.json({ data: votes(liked, me) })
})
