/*
 * Deals a fixed set of example notifications out to the people, then serves them to whoever is
 * signed in. The list handler filters, pages and reshapes the notices in the world, and the read
 * handler sets the status on those same objects, so a later request for unread ones no longer
 * lists them. Neither handler sorts: the order comes from the order in which the notices were
 * added.
 */
import { notFound, paged, portalModule, refuse, seconds, signedIn, type Call } from './http'
import type { Person } from './people'
import { dayOf, hoursAgo } from './times'
import { userAvatar } from './users'

export interface Notice {
  id: number
  personId: number
  event: string
  status: 'sent' | 'viewed'
  /** HTML. */
  text: string
  created: Date
  /** An avatar or a badge; without either the event's icon is shown. */
  from?: number
  badge?: { name: string; grade: number | null }
}

/**
 * The id, person, status and time are left out, as add works them out for each person who gets the
 * row.
 */
type Row = [event: string, text: string, extra?: Pick<Notice, 'from' | 'badge'>]

/** Newest first, some hours apart. */
const rows: Row[] = [
  [
    'new_like',
    'Марина Белкина оценила ваш комментарий к новости <a href="/news">«Осенняя витрина»</a>',
    { from: 3 },
  ],
  ['lesson.publish', 'Новый урок: <a href="/study/lessons">«Как рассказать о товаре»</a>'],
  [
    'comment_reply',
    'Кирилл Дроздов ответил на ваш комментарий: «Отличный пример, возьму в тренинг»',
    { from: 21 },
  ],
  [
    'star_history',
    'Вы получили звезду <a href="/stars">«Сердце сервиса»</a>',
    { badge: { name: 'service', grade: 3 } },
  ],
  ['event.publish', 'Приглашаем на встречу <a href="/events">«Итоги месяца»</a>'],
  ['birthday.someone', 'Сегодня день рождения у коллеги: Глеб Тихонов', { from: 15 }],
  ['plan.remind', 'План обучения «Управление сменой» нужно завершить до пятницы'],
  ['news.publish', 'Новость: <a href="/news">«Открываем магазин у вокзала»</a>'],
  ['test.publish', 'Назначен тест <a href="/study/personal_study/test">«Стандарты сервиса»</a>'],
  ['task_checking', 'Илья Воронцов сдал задание «Разбор возврата» на проверку', { from: 2 }],
  ['brainbattle.start', 'Тимур Сафин вызывает вас на битву знаний', { from: 11 }],
  ['new_library', 'В базе знаний появился документ «Памятка по выкладке»'],
  ['quest.stage.complete', 'Никита Орлов прошёл этап квеста «Первые сто дней»', { from: 10 }],
  ['blogs.publish', 'Юлия Романова написала в блог: «Цвет в небольшой комнате»', { from: 17 }],
  ['event_remind', 'Встреча «Планёрка магазина» начнётся через час'],
  ['mention.user', 'Елена Громова упомянула вас в комментарии', { from: 22 }],
  ['plan.assign', 'Вам назначен план обучения «Управление сменой»'],
  ['quest.belate', 'Квест «Наставник»: этап «Обратная связь» опаздывает на день'],
  [
    'star_history',
    'Ваша команда получила награду «Наставник»',
    { badge: { name: 'mentor', grade: null } },
  ],
  ['community_content_created', 'Новая запись в сообществе «Зелёный офис»'],
  ['comment_created', 'Айгуль Асанова прокомментировала вашу запись', { from: 14 }],
  ['goals.create', 'Вам поставлена цель «Снизить возвраты на 10%»'],
  ['assessment.survey.assign', 'Оцените коллегу: Светлана Крылова', { from: 12 }],
  ['lesson.publish', 'Новый урок: <a href="/study/lessons">«Текстиль: состав и уход»</a>'],
  ['event_accept', 'Ваша заявка на мастер-класс «Праздничная упаковка» принята'],
  ['new_like', 'Вера Осипова и ещё двое оценили вашу запись', { from: 24 }],
  ['not_king_winner_anymore', 'Вы больше не лидер битвы знаний: вас обошёл Кирилл Дроздов'],
  ['quest.complete', 'Квест «Сервис без границ» пройден. Поздравляем!'],
  ['pulse_deleted', 'Ваша запись в пульсе удалена модератором'],
  ['task_status_changed', 'Задание «Фото витрины» принято'],
  ['congratulation', 'Сергей Панин поздравил вас с днём рождения', { from: 16 }],
  ['event.cancel', 'Встреча «Экскурсия на склад» отменена'],
  ['news.publish', 'Новость: <a href="/news">«Летний график работы»</a>'],
  ['test.publish', 'Назначен тест <a href="/study/personal_study/test">«Охрана труда»</a>'],
]

/**
 * Counted after the filter in exampleNotices: indexes 0 to 4 start as sent, the rest as viewed. A
 * birthday greeting comes on top, so that person starts with six.
 */
const unread = 5

/** Managers get all notifications, their team the latest ones. */
export function exampleNotices(people: Person[]): Notice[] {
  const notices: Notice[] = []
  const add = (personId: number, [event, text, extra]: Row, hours: number, isRead: boolean) => {
    const status = isRead ? 'viewed' : 'sent'
    const created = hoursAgo(hours)
    // Ids run on across people, from 1, so one id belongs to one notice of one person. The clone
    // gives each notice its own badge object, since several people get the same row. Without extra
    // the spread adds nothing.
    notices.push({
      id: notices.length + 1,
      personId,
      event,
      text,
      status,
      created,
      ...structuredClone(extra),
    })
  }
  // Dropping five characters turns a date such as 2000-03-08 into 03-08, so the year of birth
  // plays no part in the comparison.
  const today = dayOf().slice(5)
  for (const { id, birthday } of people) {
    if (birthday.endsWith(today)) add(id, ['birthday', 'С днём рождения!'], 1, false)
    const isManager = people.some(({ managerId }) => managerId === id)
    // The cut to 12 comes before the filter, so someone who is the sender of one of those rows
    // gets 11. The age grows with the square of the index: 1 hour for 0, 1.8 for 1, 4.2 for 2, 21
    // for 5. It must not shrink as the index rises, or the newest would no longer come first.
    rows
      .slice(0, isManager ? undefined : 12)
      .filter(([, , extra]) => extra?.from !== id)
      .forEach((row, index) => add(id, row, 1 + index * index * 0.8, index >= unread))
  }
  return notices
}

export const notices = portalModule()

/** The picture beside the text. */
function extraIcon(c: Call, { from, badge }: Notice) {
  // Without from, or when that person isn't in the world, nobody is found and the badge gets its
  // turn. If neither applies, the result is undefined and JSON leaves the key out.
  const person = c.var.world.people.find(({ id }) => id === from)
  if (person) {
    return { type: 'avatar', data: { userId: person.id, image: userAvatar(c, person).image } }
  }
  if (!badge) return undefined
  const url = `${c.var.origin}/picture/badge/${badge.name}.svg`
  return { type: 'badge', data: { url, grade: badge.grade } }
}

notices.get('/api/v1/notice', (c) => {
  const me = signedIn(c)
  const isUnread = c.req.query('unread') === 'true'
  const mine = c.var.world.notices.filter(
    ({ personId, status }) => personId === me.id && (!isUnread || status === 'sent'),
  )
  const page = paged(c, mine, 30)
  const items = page.items.map((notice) => ({
    id: notice.id,
    event: notice.event,
    status: notice.status,
    text: notice.text,
    createDate: seconds(notice.created),
    extraIcon: extraIcon(c, notice),
  }))
  // The reshaped items must come after the spread to replace the stored notices in the page.
  return c.json({ ...page, items })
})

notices.get('/api/v1/notice/read/:id?', (c) => {
  const me = signedIn(c)
  const id = c.req.param('id')
  // Ids are compared as text, so 07 doesn't find notice 7. Another person's notice gives the same
  // 404 as an unknown id.
  const meant = c.var.world.notices.filter(
    (notice) => notice.personId === me.id && (!id || String(notice.id) === id),
  )
  // Without an id an empty result is fine: marking everything as viewed succeeds even for a person
  // with no notices.
  if (id && !meant.length) return refuse(c, 404, notFound)
  for (const notice of meant) notice.status = 'viewed'
  return c.json({ result: true })
})
