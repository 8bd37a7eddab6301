export interface TestQuestion {
  type:
    | 'standard'
    | 'button'
    | 'image'
    | 'evaluation'
    | 'open'
    | 'text'
    | 'matching'
    | 'matching_image'
    | 'matching_text'
    | 'sorting'
  text: string
  multiple?: boolean
  /** For questions about an order: in the right one. */
  answers: { text?: string; picture?: string; isRight?: boolean }[]
  /** The texts or pictures with which the answers are matched, in the right order. */
  beside?: { texts?: string[]; pictures?: string[] }
  description?: string
}

const right = (text: string) => ({ text, isRight: true })
const wrong = (text: string) => ({ text })

export const service: TestQuestion[] = [
  {
    type: 'standard',
    text: '<p>Покупатель вернулся с разбитой лампой и говорит, что она была такой в коробке. <b>С чего вы начнёте?</b></p>',
    answers: [
      wrong('Попрошу чек и проверю дату покупки'),
      right('Извинюсь и предложу присесть, пока мы разберёмся'),
      wrong('Объясню, что стекло проверяют при покупке'),
    ],
    description:
      'Сначала человек, потом бумаги. Чек мы попросим и так, но первая фраза решает, станет ли разговор спором.',
  },
  {
    type: 'button',
    multiple: true,
    text: 'Какие слова помогают в трудном разговоре?',
    answers: [
      right('Понимаю'),
      wrong('Успокойтесь'),
      right('Давайте посмотрим вместе'),
      wrong('Это не ко мне'),
      right('Спасибо, что сказали'),
    ],
  },
  {
    type: 'image',
    text: 'Какая полка собрана по стандарту «три высоты»?',
    answers: [
      { text: 'Ровный ряд', picture: 'shelf-row' },
      { text: 'Высокое, среднее, низкое', picture: 'shelf-three', isRight: true },
      { text: 'Всё вперемешку', picture: 'shelf-mixed' },
    ],
  },
  {
    type: 'matching_text',
    text: 'Соедините слова покупателя с тем, что он хочет узнать',
    answers: [
      { text: '«А он не выцветет?»' },
      { text: '«Дороговато для пледа»' },
      { text: '«Мы ещё подумаем»' },
    ],
    beside: {
      texts: [
        'Сколько вещь прослужит и как за ней ухаживать',
        'За что именно он платит',
        'Можно ли отложить покупку без неловкости и вернуться вечером',
      ],
    },
  },
  {
    type: 'sorting',
    text: 'Расставьте шаги возврата по порядку',
    answers: [
      { text: 'Выслушать покупателя' },
      { text: 'Проверить товар и чек' },
      { text: 'Предложить обмен или деньги' },
      { text: 'Оформить возврат в кассовой программе и попросить покупателя расписаться' },
    ],
  },
  {
    type: 'text',
    text: 'Сколько дней есть у покупателя, чтобы вернуть товар без объяснений? Напишите число',
    answers: [right('14')],
  },
]

export const safety: TestQuestion[] = [
  {
    type: 'standard',
    text: 'На складе запахло дымом, огня не видно. Ваше первое действие?',
    answers: [
      wrong('Найду, откуда дым'),
      right('Нажму кнопку тревоги и выведу людей'),
      wrong('Позвоню начальнику смены'),
    ],
    description:
      'На поиски огня уходит в среднем <b>две минуты</b>: за это время дым заполняет зал.',
  },
  {
    type: 'matching_image',
    text: 'Соедините знак с его значением',
    answers: [{ text: 'Выход' }, { text: 'Огнетушитель' }, { text: 'Не загромождать' }],
    beside: { pictures: ['sign-exit', 'sign-fire', 'sign-free'] },
  },
  {
    type: 'standard',
    multiple: true,
    text: 'Что можно тушить водой?',
    answers: [right('Бумагу'), wrong('Розетку'), wrong('Масло'), right('Дерево')],
  },
]

export const textile: TestQuestion[] = [
  {
    type: 'matching',
    text: 'Какой уход нужен каждой ткани?',
    answers: [{ text: 'Лён' }, { text: 'Шерсть' }, { text: 'Шёлк' }],
    beside: { texts: ['Стирка при 60 °C', 'Сушка на ровной поверхности', 'Только ручная стирка'] },
  },
  {
    type: 'evaluation',
    text: 'Насколько уверенно вы рассказываете о тканях покупателю?',
    answers: [],
  },
  {
    type: 'open',
    text: 'Покупатель выбирает между льняным и хлопковым бельём. Что вы ему расскажете?',
    answers: [],
  },
]
