import { signIns, type Person } from './people'

export interface ChatMessage {
  id: number
  author: number
  /** HTML. */
  text: string
  /** Ids of uploaded files, or names of example files. */
  files: (number | string)[]
  created: Date
  modified: boolean
  deleted: boolean
}

export interface Chat {
  id: number
  members: [number, number]
  /** Oldest first. */
  messages: ChatMessage[]
  /** The id of the last message that each person has read. */
  read: Map<number, number>
  /** The draft of each person. */
  drafts: Map<number, ChatMessage>
}

/** Lines of the owner of the chat list begin with "<", those of the other person with ">". */
interface Talk {
  with: string
  /** The age of the last message in minutes. */
  ago: number
  lines: string[]
  /** The number of lines that the owner hasn't read. */
  unread?: number
  draft?: string
}

const talks: Talk[] = [
  {
    with: 'safin',
    ago: 4,
    unread: 3,
    lines: [
      '< Тимур, привет! Как прошёл тренинг?',
      '> Здравствуйте! Отлично, много практики. Особенно про сложные возражения',
      '< Расскажешь ребятам на планёрке?',
      '> Конечно 🙂',
      '> Я набросал короткую памятку на одну страницу. Посмотрите, пожалуйста, когда будет минута',
      '> [Памятка по возражениям.pdf]',
      '> И ещё вопрос: можно в субботу прийти к 11? Утром экзамен',
    ],
  },
  {
    with: 'vorontsov',
    ago: 38,
    lines: [
      '> Анна, добрый день! Привезли новую коллекцию пледов, выкладываем сегодня?',
      '< Добрый! Да, на центральный стол. Фото из руководства по выкладке помнишь?',
      '> Помню. Сделаю и пришлю',
      '> [Стол у входа.jpg] [Стол сбоку.jpg]',
      '< Очень красиво! Только ценники чуть ближе к краю',
      '> Поправил 👍',
      '< <b>Спасибо!</b> Гости уже спрашивают про синий, он есть в размере 130×170?',
      '> Есть, шесть штук на складе и два в зале',
    ],
  },
  {
    with: 'zhuravleva',
    ago: 150,
    draft: 'Ольга, список на обучение почти готов, уточню',
    lines: [
      '> Анна, нужен список тех, кто пойдёт на курс наставников в следующем месяце',
      '< Сколько мест у нас?',
      '> Три. Решите до пятницы, пожалуйста',
    ],
  },
  {
    with: 'asanova',
    ago: 60 * 20,
    lines: [
      '< Айгуль, здравствуйте! Как у вас с возвратами после акции?',
      '> Здравствуйте! На удивление спокойно: меньше двух процентов',
      '< Поделитесь секретом?',
      '> Продавцы сразу предлагают образец ткани домой. Вот наша инструкция: https://bereg.example/library/category/5',
      '< Заберу себе, спасибо!',
    ],
  },
  {
    with: 'panin',
    ago: 60 * 26,
    lines: [
      '> Машина будет завтра с 8 до 10, встретите?',
      '< Да, Илья встретит',
      '> [Накладная 4127.xlsx]',
    ],
  },
  { with: 'romanova', ago: 60 * 50, lines: ['< Юля, эскиз чудесный!', '> Рада, что понравилось!'] },
  {
    with: 'chizhov',
    ago: 60 * 24 * 40,
    lines: [
      '> Анна, спасибо за всё! Было здорово работать вместе',
      '< Удачи, Борис! Заходи в гости',
    ],
  },
]

const smallTalk: [string, string][] = [
  ['Доброе утро! Открылись вовремя?', 'Доброе! Да, всё по плану'],
  ['Сколько человек сегодня на смене?', 'Четверо, Никита выйдет после обеда'],
  ['Покупательница просила позвонить насчёт штор', 'Перезвонила, заберёт в четверг'],
  ['Не забудь про отчёт за неделю', 'Уже отправила, проверь почту'],
  [
    'Посмотри, пожалуйста, новый урок про освещение: там хорошо объяснили, как подбирать лампы к интерьеру и почему тёплый свет лучше для спальни',
    'Прошла утром, отличный урок! Особенно пример с торшером. Покажу ребятам на планёрке, пусть тоже попробуют объяснять так же просто',
  ],
  ['Касса снова не печатает', 'Перезагрузила, работает'],
  ['Кто закрывает?', 'Я'],
  ['Выручка уже больше вчерашней 🎉', 'Ура! Так держать'],
  ['Нужны ещё коробки для посуды', 'Закажу до обеда, привезут завтра'],
  ['Спасибо за помощь с витриной', 'Всегда пожалуйста 🙂'],
]

const minute = 60_000

export function exampleChats(people: Person[]): { chats: Chat[]; lastId: number } {
  const owner = people[0]!.id
  let lastId = 0

  function chatOf(talk: Talk, id: number): Chat | undefined {
    const other = people.find(({ login }) => login === talk.with)?.id
    if (other === undefined) return undefined
    const message = (line: string, minutesBefore: number): ChatMessage => {
      const files = [...line.matchAll(/\[(.+?)\]/g)].map(([, name]) => name!)
      const text = files.length > 0 ? '' : line.slice(2)
      return {
        id: ++lastId,
        author: line.startsWith('<') ? owner : other,
        text: text && `<p>${text}</p>`,
        files,
        created: new Date(Date.now() - (talk.ago + minutesBefore) * minute),
        modified: false,
        deleted: false,
      }
    }
    const last = talk.lines.length - 1
    const messages = talk.lines.map((line, i) => message(line, (last - i) * 3))
    const chat: Chat = {
      id,
      members: [owner, other],
      messages,
      read: new Map([
        [owner, messages[last - (talk.unread ?? 0)]?.id ?? 0],
        [other, lastId],
      ]),
      drafts: new Map(),
    }
    if (talk.draft) chat.drafts.set(owner, message(`< ${talk.draft}`, 0))
    return chat
  }

  /** 2000 messages. */
  const long: Talk = {
    with: 'belkina',
    ago: 90,
    lines: Array.from({ length: 1000 }, (_, i) => smallTalk[i % smallTalk.length]!).flatMap(
      ([question, answer]) => [`< ${question}`, `> ${answer}`],
    ),
  }
  /** The newcomer has no chat yet. */
  const excluded = new Set([signIns.newcomer.login, ...[long, ...talks].map((talk) => talk.with)])
  const others = people
    .filter(({ login, id }) => id !== owner && !excluded.has(login))
    .map(({ login }, i): Talk => {
      const [question, answer] = smallTalk[i % smallTalk.length]!
      return { with: login, ago: 60 * 24 * (3 + i), lines: [`< ${question}`, `> ${answer}`] }
    })

  const chats = [...talks, long, ...others].flatMap((talk, i) => chatOf(talk, i + 1) ?? [])
  const daily = chats.find(({ messages }) => messages.length === 2000)
  daily?.messages.forEach((message, i) => {
    // Twenty messages a day.
    const days = Math.floor((1999 - i) / 20)
    message.created = new Date(
      message.created.getTime() +
        (1999 - i) * 3 * minute -
        days * 1440 * minute -
        ((1999 - i) % 20) * 5 * minute,
    )
  })
  return { chats, lastId }
}
