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
import { fullName, type Person } from './people'
import { followersOf, postCategories } from './subscriptions'
import type { Texts } from './texts'

export const users = portalModule()

const initialsColors = ['#0f7682', '#7e5ba8', '#d1493f', '#3f7f4f', '#b3671b', '#4a6fa5']

function avatarAddress(c: Call, { avatars, avatarId }: Person): string {
  const used = avatars.find(({ id }) => id === avatarId)
  return used ? c.var.origin + used.image : ''
}

/** A picture, or initials on a colour. */
export function userAvatar(c: Call, person: Person) {
  return {
    image: avatarAddress(c, person),
    text: person.firstName.charAt(0) + person.lastName.charAt(0),
    color: initialsColors[person.id % initialsColors.length],
    online: person.online,
  }
}

export const personOf = (c: Call, id: number): Person =>
  c.var.world.people.find((person) => person.id === id) ?? refuse(c, 404, notFound)

/** A person in a list. */
export function personSummary(c: Call, person: Person) {
  return {
    id: person.id,
    name: fullName(person),
    firstName: person.firstName,
    lastName: person.lastName,
    avatar: userAvatar(c, person),
    post: person.position,
    deleted: person.deleted,
    online: person.online,
  }
}

const badges: Record<string, { title: string; description: string; color: string }> = {
  start: {
    title: 'Первый шаг',
    description: 'Пройден первый курс',
    color: '#dcefee',
  },
  mentor: {
    title: 'Наставник',
    description: 'Помог трём новичкам освоиться в команде',
    color: '#fbe6cf',
  },
  year: {
    title: 'Год на берегу',
    description: 'Работает в компании больше года',
    color: '#dfe8f6',
  },
  idea: {
    title: 'Светлая голова',
    description: 'Предложенная идея воплощена',
    color: '#fdf2c8',
  },
  service: {
    title: 'Сердце сервиса',
    description: 'Десять благодарностей от покупателей',
    color: '#f9dedb',
  },
}

function ratings(c: Call, person: Person) {
  const place = (points: 'score' | 'karma') =>
    1 + c.var.world.people.filter((other) => other[points] > person[points]).length
  const titles = {
    score: { ru: 'Учёба', en: 'Study', ky: 'Окуу', uz: 'O‘qish' },
    karma: { ru: 'Карма', en: 'Karma', ky: 'Карма', uz: 'Karma' },
  }
  return (['score', 'karma'] as const).map((id) => ({
    id,
    title: say(c, titles[id]),
    score: person[id],
    place: person[id] ? place(id) : null,
  }))
}

const labels: Record<string, Texts> = {
  position: { ru: 'Должность', en: 'Position', ky: 'Кызматы', uz: 'Lavozim' },
  department: { ru: 'Подразделение', en: 'Department', ky: 'Бөлүм', uz: 'Bo‘lim' },
  city: { ru: 'Город', en: 'City', ky: 'Шаар', uz: 'Shahar' },
  manager: { ru: 'Руководитель', en: 'Manager', ky: 'Жетекчи', uz: 'Rahbar' },
  phone: { ru: 'Телефон', en: 'Phone', ky: 'Телефон', uz: 'Telefon' },
  birthday: { ru: 'День рождения', en: 'Birthday', ky: 'Туулган күнү', uz: 'Tug‘ilgan kun' },
}

/** Fields of a profile page. */
function profileFields(c: Call, person: Person) {
  const manager = c.var.world.people.find(({ id }) => id === person.managerId)
  const fields = [
    { name: 'position', type: 'text', value: person.position },
    { name: 'department', type: 'department', value: [{ title: person.department }] },
    { name: 'city', type: 'city', value: { title: person.city } },
    {
      name: 'manager',
      type: 'user',
      value: manager && { firstName: manager.firstName, lastName: manager.lastName },
    },
    { name: 'phone', type: 'text', value: person.phone },
    { name: 'birthday', type: 'date', value: `${person.birthday} 00:00:00` },
  ]
  return fields
    .filter(({ value }) => value)
    .map((field) => ({ ...field, label: say(c, labels[field.name]!) }))
}

/** The full record of a person. Only the signed-in person's own has rights. */
export function personRecord(c: Call, person: Person, reader: Person = person) {
  const { origin } = c.var
  const isMe = person.id === reader.id
  return {
    ...personSummary(c, person),
    email: person.email,
    phone: person.phone,
    avatar: avatarAddress(c, person),
    wallpaper: `${origin}/picture/cover/person-${person.id}.svg`,
    permissions: isMe ? person.permissions : [],
    canManageNotificationManagerConfigs: isMe && person.isAdministrator,
    rating: ratings(c, person),
    catalogScore: isMe ? person.balance : 0,
    badges: person.badges.map((name) => ({
      ...badges[name],
      image: `${origin}/picture/badge/${name}.svg`,
    })),
    fields: profileFields(c, person),
    socialTg: person.socialTg,
    socialVk: person.socialVk,
    subscribersCount: followersOf(c, person).length,
    postCategories: postCategories(c, person),
    messenger: isMe || person.deleted ? null : true,
  }
}

const statuses: { id: number; picture: string; texts: Texts }[] = [
  {
    id: 1,
    picture: 'vacation',
    texts: { ru: 'В отпуске', en: 'On vacation', ky: 'Өргүүдө', uz: 'Ta’tilda' },
  },
  {
    id: 2,
    picture: 'home',
    texts: {
      ru: 'Работаю из дома',
      en: 'Working from home',
      ky: 'Үйдөн иштеп жатам',
      uz: 'Uydan ishlayapman',
    },
  },
  {
    id: 3,
    picture: 'study',
    texts: { ru: 'На обучении', en: 'In training', ky: 'Окууда', uz: 'O‘qishda' },
  },
  {
    id: 4,
    picture: 'trip',
    texts: { ru: 'В командировке', en: 'On a business trip', ky: 'Иш сапарда', uz: 'Safarda' },
  },
  {
    id: 5,
    picture: 'focus',
    texts: {
      ru: 'Не беспокоить',
      en: 'Do not disturb',
      ky: 'Тынчымды албаңыз',
      uz: 'Bezovta qilmang',
    },
  },
]

/** Pictures of statuses have a path only, without the portal's host. */
export function statusRecords(c: Call) {
  return statuses.map(({ id, picture, texts }) => ({
    id,
    text: say(c, texts),
    emoji: `/picture/status/${picture}.svg`,
  }))
}

users.get('/api/v1/user/status/list', (c) => {
  signedIn(c)
  return c.json({ statuses: statusRecords(c) })
})

/** Finds people by any part of their names. */
users.get('/api/v1/user/search', (c) => {
  signedIn(c)
  const words = (c.req.query('term') ?? '').toLowerCase().split(/\s+/)
  const found = c.var.world.people.filter(
    (person) =>
      !person.deleted && words.every((word) => fullName(person).toLowerCase().includes(word)),
  )
  const page = paged(c, found, Number(c.req.query('pageSize')) || undefined)
  return c.json({ ...page, items: page.items.map((person) => personSummary(c, person)) })
})

users.get('/api/v1/user/:id/status', (c) => {
  signedIn(c)
  const person = findById(c, c.var.world.people)
  const status = statusRecords(c).find(({ id }) => id === person.statusId)
  return c.json({ status, isRequired: false, profileField: true })
})

users.post('/api/v1/user/status/update', async (c) => {
  const me = signedIn(c)
  const form = await readForm(c)
  if (form.text('userId') !== String(me.id)) {
    return refuse(c, 403, {
      ru: 'Статус меняет только сам сотрудник',
      en: 'Only the person can change the status',
      ky: 'Статусту кызматкер өзү гана өзгөртөт',
      uz: 'Statusni faqat xodimning o‘zi o‘zgartiradi',
    })
  }
  const status = statusRecords(c).find(({ id }) => String(id) === form.text('statusId'))
  me.statusId = status?.id ?? null
  return c.json({ status })
})

users.get('/api/v1/user/:id/info', (c) => {
  const me = signedIn(c)
  return c.json({ data: personRecord(c, findById(c, c.var.world.people), me) })
})
