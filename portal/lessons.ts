import { commentsSummary } from './comments'
import { coverOf, exampleFile } from './files'
import { findById, paged, portalModule, readForm, seconds, signedIn, vote, type Call } from './http'
import type { Person } from './people'
import { materialReview } from './quiz'
import type { SavedRecord } from './saved'
import { hour, hoursAgo } from './times'
import { personOf, personSummary } from './users'

interface Question {
  text: string
  multiple: boolean
  answers: { text: string; isRight: boolean }[]
}

/** A lesson, with the ids of the people who have liked, saved or completed it. */
export interface Lesson {
  id: string
  title: string
  summary: string
  text: string
  category: number
  published: Date
  score: number
  views: number
  isRequired: boolean
  authorId: number
  deadline?: Date
  question?: Question
  scorm?: { title: string; picture: string; status?: 'in_progress' | 'completed' }
  gallery: string[]
  files: string[]
  tags: string[]
  likes: Set<number>
  favorites: Map<number, number>
  /** Those who have answered the question right. */
  passed: Set<number>
  wrong: Set<number>
  /** Those who have opened the lesson, which completes it if it has no question. */
  readers: Set<number>
}

const lessonCategories = [
  { id: 1, title: 'Знакомство с компанией' },
  { id: 2, title: 'Сервис и покупатели' },
  { id: 3, title: 'Товар: текстиль, свет, посуда' },
  { id: 4, title: 'Охрана труда и промышленная безопасность' },
  { id: 5, title: 'Управление сменой' },
]

const bodies = [
  `<p>Покупатель редко приходит за предметом. Он приходит за вечером, в котором этот предмет будет стоять на столе. Поэтому хороший рассказ о товаре начинается с вопроса, а не с характеристик.</p>
  <h2>Три шага разговора</h2>
  <ol><li>Спросите, для какого дома и для кого вещь.</li><li>Покажите две, не больше: третья мешает выбрать.</li><li>Дайте подержать. Вес и фактура убеждают лучше слов.</li></ol>
  <blockquote>«Расскажите, где он будет стоять?» — этот вопрос продаёт чаще, чем скидка.</blockquote>
  <p>Если покупатель сомневается, не торопите. Предложите отложить вещь до вечера и запишите имя.</p>`,
  `<p>Выкладка отвечает на вопрос, который покупатель ещё не задал. Он видит полку три секунды, и за это время должен понять, что здесь, для чего и сколько стоит.</p>
  <h2>Правило одной истории</h2>
  <p>На полке живёт одна история: завтрак, детская, дача. Всё, что в неё не входит, уходит на соседнюю.</p>
  <table><thead><tr><th>Зона</th><th>Высота</th><th>Что ставим</th><th>Как часто меняем</th></tr></thead><tbody><tr><td>Уровень глаз</td><td>130–165 см</td><td>Новинки и главное истории</td><td>Раз в неделю</td></tr><tr><td>Уровень рук</td><td>80–130 см</td><td>То, что берут сразу</td><td>Раз в две недели</td></tr><tr><td>Внизу</td><td>до 80 см</td><td>Тяжёлое и запас</td><td>По мере продажи</td></tr></tbody></table>
  <p>Подробнее — в <a href="/library/category/3">стандартах выкладки</a>.</p>`,
  `<p>Возврат — это второй шанс. Человек уже был у нас, уже выбрал и уже заплатил. От следующих пяти минут зависит, придёт ли он снова.</p>
  <h2>Что говорим</h2>
  <ul><li>«Давайте посмотрим, что случилось» — вместо «Чек есть?»</li><li>«Я помогу» — вместо «Это не ко мне».</li><li>«Деньги вернутся в течение трёх дней» — вместо «Ждите».</li></ul>
  <p><strong>Если вещь с браком,</strong> извиняемся один раз и сразу предлагаем замену или деньги.</p>`,
]

const rows: [title: string, category: number, summary: string][] = [
  ['Как рассказать о товаре', 2, 'Три шага разговора, после которого хочется вернуться'],
  ['Возврат без обид', 2, 'Что говорить, когда покупатель недоволен'],
  ['Добро пожаловать в «Тёплый берег»', 1, 'С чего мы начинали и куда идём'],
  ['Полка за три секунды', 3, 'Как выкладка отвечает на вопрос покупателя'],
  ['Текстиль: состав, плотность, уход', 3, 'Лён, хлопок и смесовые ткани на ощупь'],
  ['Свет в небольшой комнате', 3, 'Сколько ламп нужно и какой они должны быть'],
  ['Действия при пожаре', 4, 'Пути выхода, огнетушитель, сбор на улице'],
  ['Работа на лестнице и стремянке', 4, 'Короткие правила, которые берегут спину'],
  ['Как провести планёрку за десять минут', 5, 'Цифры, задача дня и одно спасибо'],
  ['Обратная связь, которую слышат', 5, 'Факт, влияние, просьба'],
  ['Кто есть кто: отделы и люди', 1, 'К кому идти с вопросом о графике, товаре и зарплате'],
  ['Трудный покупатель', 2, 'Пять типов и один способ не выгореть'],
  ['Посуда: керамика, фарфор, стекло', 3, 'Чем отличаются и как об этом сказать просто'],
  ['Инвентаризация без ночной смены', 5, 'Готовим зал и склад заранее'],
  ['Первая помощь до приезда врачей', 4, 'Что можно и чего нельзя делать'],
  ['Подарочная упаковка', 2, 'Три способа, которые умеет каждый'],
]

export const lessonId = (i: number) => `l${(i + 11).toString(36)}x${(i * 7 + 100).toString(36)}`

export function exampleLessons(): Lesson[] {
  // Three copies of each row make a list of several pages.
  return Array.from({ length: rows.length * 3 }, (_, i) => {
    const [title, category, summary] = rows[i % rows.length]!
    const season = Math.floor(i / rows.length)
    return {
      id: lessonId(i),
      title: season ? `${title}. Часть ${season + 1}` : title,
      summary,
      text: bodies[i % bodies.length]!,
      category,
      published: hoursAgo(i * 31 + 3),
      score: i % 4 === 3 ? 0 : 10 + (i % 3) * 10,
      views: (i * 37) % 211,
      isRequired: category === 4 || i === 0,
      authorId: 22,
      deadline: i === 6 ? new Date(Date.now() + 50 * hour) : undefined,
      question:
        i % 3 === 0
          ? {
              text: 'С чего начинается разговор о товаре?',
              multiple: false,
              answers: [
                { text: 'С цены и скидки', isRight: false },
                { text: 'С вопроса, для какого дома вещь', isRight: true },
                { text: 'С полного списка характеристик', isRight: false },
              ],
            }
          : undefined,
      scorm:
        i % 5 === 1
          ? { title: 'Тренажёр: возврат за пять минут', picture: `course-${i}` }
          : undefined,
      gallery: i % 2 === 0 ? [1, 2, 3, 4].map((n) => `lesson-${i}-${n}`) : [],
      files: i % 4 === 0 ? ['Памятка продавца.pdf', 'Чек-лист выкладки.xlsx'] : [],
      tags: ['сервис', 'новичкам', 'выкладка'].slice(0, i % 4),
      likes: new Set([3, 5, 8, 12].slice(0, i % 5)),
      favorites: new Map(),
      passed: new Set(),
      wrong: new Set(),
      readers: new Set(),
    }
  })
}

function isComplete({ question, scorm, passed }: Lesson, { id }: Person): boolean {
  return question !== undefined && passed.has(id) && (!scorm || scorm.status === 'completed')
}

function question(lesson: Lesson, { id }: Person) {
  if (!lesson.question) return {}
  const { text, multiple, answers } = lesson.question
  const isPassed = lesson.passed.has(id)
  return {
    status: isPassed ? 'success' : lesson.wrong.has(id) ? 'fail' : 'none',
    score: isPassed ? lesson.score : 0,
    text,
    multiple,
    answers: answers.map((answer, i) => ({ id: i + 1, text: answer.text })),
  }
}

/** A lesson in a list. */
function card(c: Call, lesson: Lesson, me: Person) {
  return {
    id: lesson.id,
    title: lesson.title,
    summary: lesson.summary,
    preview_image: coverOf(c, lesson.id),
    publicationDate: seconds(lesson.published),
    category: lessonCategories.find(({ id }) => id === lesson.category),
    score: lesson.score,
    status: { status: isComplete(lesson, me) ? 'success' : 'none', score: lesson.score },
    links: lesson.isRequired
      ? [
          {
            id: lesson.id,
            type: 'lesson/lesson',
            status: isComplete(lesson, me) ? 'success' : 'none',
            score: lesson.score,
          },
        ]
      : [],
    deadline: lesson.deadline ? Number(seconds(lesson.deadline)) : null,
    expired: false,
  }
}

/** The ids of the lessons' reviews. */
const reviews: Partial<Record<string, number>> = {
  [lessonId(0)]: 901,
  [lessonId(2)]: 902,
  [lessonId(4)]: 903,
}

function review(c: Call, lesson: Lesson, me: Person) {
  const id = reviews[lesson.id]
  if (!id) return { quiz: null }
  const quiz = materialReview(c, id, me)
  return {
    quiz,
    feedbackReward: 10,
    hasUserReceivedFeedbackReward:
      quiz.isCompleted && quiz.quizProgress.materialReviewProgress !== null,
  }
}

function fullRecord(c: Call, lesson: Lesson, me: Person) {
  const author = personOf(c, lesson.authorId)
  return {
    ...card(c, lesson, me),
    text: lesson.text,
    wallpaper: coverOf(c, `wide-${lesson.id}`),
    author: { ...personSummary(c, author), email: author.email, messenger: true },
    favorite: lesson.favorites.has(me.id),
    votes: { count: lesson.likes.size, vote: lesson.likes.has(me.id) ? 1 : 0 },
    comments: commentsSummary(
      c,
      { model: 'lesson/lesson', id: lesson.id },
      `${c.var.origin}/study/lessons/${lesson.id}`,
    ),
    gallery: lesson.gallery.map((name) => ({ image: coverOf(c, name), preview: coverOf(c, name) })),
    files: lesson.files.map((name, i) => exampleFile(c, i + 1, name)),
    tags: lesson.tags.map((name, i) => ({ id: i + 1, name, description: '' })),
    test: {},
    ...review(c, lesson, me),
    scorm: lesson.scorm
      ? {
          status: lesson.scorm.status ?? 'none',
          title: lesson.scorm.title,
          image: coverOf(c, lesson.scorm.picture),
          url: `${c.var.origin}/study/lessons/${lesson.id}/scorm`,
        }
      : null,
    verificationQuestion: question(lesson, me),
    isVerificationQuestionPassed: lesson.question ? lesson.passed.has(me.id) : null,
  }
}

const find = (c: Call) => findById(c, c.var.world.lessons)

/** Lessons for other modules. */
export function lessonCards(c: Call, me: Person, isRequired: boolean) {
  const shown = c.var.world.lessons.filter((lesson) => !isRequired || lesson.isRequired)
  return shown.slice(0, 6).map((lesson) => card(c, lesson, me))
}

/** A lesson for plans and quests. */
export function lessonCard(c: Call, id: string, me: Person) {
  const lesson = c.var.world.lessons.find((item) => item.id === id)
  if (!lesson) return undefined
  const isRead = !lesson.question && lesson.readers.has(me.id)
  const record = card(c, lesson, me)
  return isRead ? { ...record, status: { ...record.status, status: 'success' } } : record
}

export const lessons = portalModule()

lessons.get('/api/v1/lesson', (c) => {
  const me = signedIn(c)
  const { category, sort, required } = c.req.query()
  const shown = c.var.world.lessons
    .filter((lesson) => !Number(category) || lesson.category === Number(category))
    .filter((lesson) => !required || lesson.isRequired === (required === '1'))
    .sort((a, b) =>
      sort === 'popularity' ? b.views - a.views : b.published.getTime() - a.published.getTime(),
    )
  const page = paged(c, shown, 10)
  return c.json({
    ...page,
    items: page.items.map((lesson) => card(c, lesson, me)),
    categories: lessonCategories,
  })
})

lessons.get('/api/v1/lesson/:id', (c) => {
  const me = signedIn(c)
  const lesson = find(c)
  lesson.readers.add(me.id)
  return c.json({ data: fullRecord(c, lesson, me) })
})

lessons.get('/api/v1/quest/lessonPreview/:id', (c) => {
  const me = signedIn(c)
  return c.json({
    lesson: { ...fullRecord(c, find(c), me), source: 'Учебный отдел «Тёплого берега»' },
  })
})

lessons.get('/api/v1/study/lesson/:id/preview/:person', (c) => {
  signedIn(c)
  const person = findById(c, c.var.world.people, 'person')
  return c.json({ data: fullRecord(c, find(c), person) })
})

lessons.post('/api/v1/lesson/:id/vote', vote(find))

/** The answer contains the record that the phone saves or deletes. */
lessons.post('/api/v1/lesson/:id/favorite', async (c) => {
  const me = signedIn(c)
  const lesson = find(c)
  const { saved } = c.var.world
  const isFavorite = (await readForm(c)).text('favorite') === '1'
  if (isFavorite) lesson.favorites.set(me.id, Date.now())
  else lesson.favorites.delete(me.id)
  const record: SavedRecord = {
    id: lesson.id,
    favoriteId: Date.now(),
    type: 'lesson/lesson',
    modificationDate: seconds(lesson.published),
    favoriteDate: seconds(new Date()),
    available: isFavorite,
    entity: fullRecord(c, lesson, me),
  }
  const others = (saved.get(me.id) ?? []).filter(({ id }) => id !== lesson.id)
  saved.set(me.id, isFavorite ? [...others, record] : others)
  return c.json({ data: record })
})

lessons.post('/api/v1/lesson/:id/verification', async (c) => {
  const me = signedIn(c)
  const lesson = find(c)
  const chosen = (await readForm(c)).texts('answers[]').map(Number)
  const answers = lesson.question?.answers ?? []
  const isRight = answers.every((answer, i) => answer.isRight === chosen.includes(i + 1))
  if (isRight) {
    if (!lesson.passed.has(me.id)) me.score += lesson.score
    lesson.passed.add(me.id)
    lesson.wrong.delete(me.id)
    return c.json({ data: question(lesson, me) })
  }
  lesson.wrong.add(me.id)
  return c.json({ data: { ...question(lesson, me), timer: 18_000 } })
})
