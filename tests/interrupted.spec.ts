import type { Locator, Page } from '@playwright/test'
import type { Portal } from '../portal'
import { textile } from '../portal/test-questions'
import type { World } from '../portal/world'
import { expect, test, type } from './journey'
import type { Phone } from './phone'

/**
 * Wherever people write, whatever interrupts them: their words are there again or have arrived, once. A
 * new form gets a row here, and all interruptions with it.
 */
const words = 'Дописать, что бы ни случилось'

interface Place {
  address: string
  /** What has to be otherwise on the portal. */
  prepare?: (world: World) => unknown
  /** Leads from there to the form, when the page itself isn't one. */
  open?: (page: Page) => Promise<unknown>
  write: (page: Page) => Promise<unknown>
  /** Leaving the page gives up what was written, and is asked about. */
  asks?: boolean
  /** The button that sends. */
  send: string
  /** Sends what stands there as "not sent", where the form is free for the next words. */
  again?: (page: Page) => Promise<unknown>
  /** The call that brings the words to the portal, and what of its world then holds them. */
  call: string
  kept: (world: World) => unknown
  /** What the app says only once the portal has them. */
  thanks?: string
  /** What is meant to be otherwise here, and why. */
  except?: Partial<Record<Interruption, string>>
}

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click()
/** An editor takes letters once it has the focus. */
async function writeIn(editor: Locator) {
  await editor.click()
  await type(editor, words)
}
const inWindow = (page: Page) => writeIn(page.getByRole('dialog').getByRole('textbox').last())

const places: Record<string, Place> = {
  'a comment': {
    address: '/lesson/lix45',
    open: (page) => press(page, /^Комментарии/),
    write: inWindow,
    send: 'Отправить',
    again: (page) => press(page, 'Повторить'),
    call: 'POST /api/v1/comment',
    kept: ({ comments }) => comments,
  },
  'a task answer': {
    address: '/task/3',
    open: (page) => press(page, 'Взяться за задание'),
    write: inWindow,
    send: 'Отправить',
    call: 'POST /api/v1/task/3',
    kept: ({ quests }) => quests,
    thanks: 'Задание отправлено на проверку',
  },
  'a pulse post': {
    address: '/pulse',
    open: (page) => press(page, /Анна, что нового/),
    write: inWindow,
    send: 'Отправить',
    call: 'POST /api/v1/pulse',
    kept: ({ pulse }) => pulse,
  },
  'a blog post': {
    address: '/blogs/edit',
    asks: true,
    async write(page) {
      await page.getByLabel('Заголовок').fill('Утро на складе')
      await page.getByLabel('Краткое описание').fill('Кофе, рассвет и первый грузовик')
      await writeIn(page.locator('[contenteditable=true]'))
    },
    send: 'Опубликовать',
    call: 'POST /api/v1/blogs',
    kept: ({ blogs }) => blogs,
    thanks: 'Пост создан',
  },
  'a community post': {
    address: '/community/1/new',
    asks: true,
    async write(page) {
      await page.getByLabel('Заголовок').fill('Обмен книгами')
      await writeIn(page.locator('[contenteditable=true]'))
    },
    send: 'Отправить',
    call: 'POST /api/v1/community/1/recordContentCreate',
    kept: ({ communities }) => communities,
  },
  'a congratulation': {
    address: '/birthday/today',
    open: (page) =>
      page
        .getByRole('article')
        .filter({ hasText: 'Марина Белкина' })
        .getByRole('button', { name: 'Поздравить' })
        .click(),
    write: inWindow,
    send: 'Отправить',
    call: 'POST /api/v1/birthday/*',
    kept: ({ birthdays }) => birthdays,
    thanks: 'Поздравление отправлено!',
  },
  'an award': {
    address: '/stars/user/12',
    open: (page) => press(page, 'Наградить'),
    write: (page) => page.getByLabel('За что?').fill(words),
    send: 'Наградить',
    call: 'POST /api/v1/stars/reward',
    kept: ({ stars }) => stars,
    thanks: 'Награда отправлена',
  },
  'a document request': {
    address: '/document/27',
    write: (page) => page.getByLabel('Комментарий').fill(words),
    send: 'Отправить заявку',
    call: 'POST /api/v1/documents/27/send',
    kept: ({ documents }) => documents,
    thanks: 'Заявка отправлена',
    except: {
      'the answer is lost':
        'the portal tells nobody what it has: the app says so, its writer decides',
      'the app ends while they are on their way': 'the same',
    },
  },
  'a change of a blog post': {
    address: '/blogs/edit/499',
    asks: true,
    write: (page) => page.getByLabel('Заголовок').fill(words),
    send: 'Опубликовать',
    call: 'POST /api/v1/blogs/499',
    kept: ({ blogs }) => blogs,
    thanks: 'Пост изменён',
  },
  'a message': {
    address: '/',
    async open(page) {
      await press(page, /^Коннект/)
      await press(page, /^Марина Белкина/)
    },
    write: (page) => writeIn(page.getByRole('textbox', { name: 'Написать сообщение' })),
    send: 'Отправить',
    async again(page) {
      await page.getByRole('log').getByText(words).click()
      await press(page, 'Отправить ещё раз')
    },
    call: 'POST /api/v1/messenger/chat/8/messages',
    kept: ({ messenger }) => messenger.chats[7]!.messages,
  },
  'a comment on a plan’s goal': {
    address: '/plans/my_plans',
    open: (page) => page.getByRole('button', { name: 'Добавить комментарий' }).first().click(),
    write: (page) => page.getByRole('dialog').getByLabel('Комментарий').fill(words),
    send: 'Сохранить',
    call: 'POST /api/v1/development_plan/goal/*/comment',
    kept: ({ developmentPlans }) => developmentPlans,
  },
  'an answer in a survey': {
    address: '/quiz/215',
    open: (page) => page.getByRole('link', { name: /^(Поехали|Продолжить)/ }).click(),
    async write(page) {
      await page.getByText('Нормально, как обычно').click()
      await page.getByPlaceholder('Напишите что-нибудь').fill(words)
    },
    send: 'Следующий вопрос',
    call: 'POST /api/v1/quiz/*',
    kept: ({ quizzes }) => quizzes,
  },
  'an open question of a test': {
    address: '/test/51',
    prepare: ({ tests }) => {
      tests.items.find(({ id }) => String(id) === '51')!.questions = textile.slice(-1)
    },
    open: (page) => press(page, /^(Начать|Продолжить) тест/),
    write: (page) => page.getByPlaceholder('Напишите что-нибудь').fill(words),
    send: 'Завершить',
    call: 'POST /api/v1/test/51/pass',
    kept: ({ tests }) => tests,
  },
  'a comment on a photo': {
    address: '/photoreports/inspect/department/2',
    async open(page) {
      await page.getByRole('link', { name: /^Зимняя/ }).click()
      await page
        .getByRole('button', { name: /^Новое/ })
        .first()
        .click()
      await page.getByRole('dialog').getByRole('tab', { name: 'Комментарии' }).click()
    },
    write: (page) => writeIn(page.getByRole('dialog').locator('[contenteditable=true]')),
    send: 'Отправить',
    call: 'POST /api/v1/photo-report/photo/*/comments',
    kept: ({ photoReports }) => photoReports,
  },
  'a mentor’s word on a task': {
    address: '/quest/mentor/181/student/12',
    async open(page) {
      await press(page, 'Проверить')
      await press(page, 'Оценить')
      await press(page, 'На доработку')
      await press(page, 'Да, конечно!')
    },
    write: inWindow,
    send: 'Отправить',
    call: 'POST /api/v1/quest/mentor/*',
    kept: ({ quests }) => quests,
  },
  'a photo report’s name': {
    address: '/photoreports/my/department/1',
    open: (page) => press(page, 'Создать фотоотчёт'),
    async write(page) {
      await page.getByRole('dialog').getByRole('combobox').click()
      await page.getByRole('option', { name: 'Выкладка торгового зала' }).click()
      await page.getByLabel('Название фотоотчёта').fill(words)
    },
    send: 'Создать',
    call: 'POST /api/v1/photo-report/departments/*',
    kept: ({ photoReports }) => photoReports,
  },
  'a goal': {
    address: '/plans/my_goals',
    open: (page) => press(page, 'Создать цель'),
    async write(page) {
      const window = page.getByRole('dialog', { name: 'Новая цель' })
      await window.getByLabel('Название цели').fill(words)
      await window.getByLabel('Целевое значение').fill('12')
      await window.getByLabel('Единицы измерения').click()
      await page.getByRole('option', { name: 'Часы (ч)' }).click()
      await window.getByLabel('Приоритет').click()
      await page.getByRole('option', { name: 'Высокий' }).click()
      await window.getByLabel('Срок').click()
      await page.getByRole('button', { name: /следующ/i }).click()
      await page.getByRole('button', { name: /^15 / }).click()
    },
    send: 'Сохранить',
    call: 'POST /api/v1/goals/create',
    kept: ({ developmentPlans }) => developmentPlans,
  },
}

interface Writer {
  page: Page
  portal: Portal
  phone: Phone
  setOnline: (isOnline: boolean) => Promise<void>
  signIn: () => Promise<void>
  place: Place
  send: (options?: { timeout: number }) => Promise<void>
  /** How many times the portal has the words. */
  arrived: () => number
}

/** Each ends where the writer can go on: before their form, or with the words on their way. */
const interruptions = {
  async 'the page is left'({ page, phone, place }: Writer) {
    await phone.tapPush({ event: 'push/manual', data: '{}' })
    if (place.asks) return press(page, 'Отмена')
    await expect(page).toHaveURL('/')
    await phone.openLink(`com.quorvane.veltrano://${place.address}`)
    await place.open?.(page)
  },
  async 'the app ends'({ page, place }: Writer) {
    await page.goto(place.address)
    await place.open?.(page)
  },
  async 'the app ends while they are on their way'({ page, portal, place, send, arrived }: Writer) {
    const answer = portal.slow(place.call, 60_000)
    const isAsked = page.waitForRequest((request) => request.method() === 'POST')
    await send()
    await isAsked
    await page.goto('/settings')
    answer()
    await expect.poll(arrived).toBe(1)
    // Whoever finds their words once more sends them once more.
    await page.goto(place.address)
    const again = async () => {
      await place.open?.(page)
      await send()
    }
    await Promise.race([again().catch(() => {}), page.waitForTimeout(4000)])
  },
  async 'the network goes'({ page, place, send, setOnline }: Writer) {
    await setOnline(false)
    // Where nothing can wait, the button is off.
    await send({ timeout: 1500 }).catch(() => {})
    await isThanked(page, place, false)
    await setOnline(true)
  },
  async 'the answer is lost'({ portal, place, send }: Writer) {
    const mend = portal.lose(place.call)
    await send()
    mend()
  },
  async 'the portal refuses'({ page, portal, place, send }: Writer) {
    const mend = portal.refuse(place.call, 422, { message: 'Сегодня не принимаем' })
    await send()
    await expect(page.getByText('Сегодня не принимаем')).toBeVisible()
    await isThanked(page, place, false)
    mend()
  },
  async 'the portal fails'({ page, portal, place, send }: Writer) {
    const mend = portal.refuse(place.call, 500)
    await send()
    await expect(
      page.getByText(/Не удалось|Не отправлено|Что-то пошло не так|Ошибка/).first(),
    ).toBeVisible()
    await isThanked(page, place, false)
    mend()
  },
  async 'the session ends'({ page, portal, place, send, signIn }: Writer) {
    const mend = portal.refuse(place.call, 401)
    await send()
    await press(page, 'Ok')
    await expect(page.getByText('Забыли пароль?')).toBeVisible()
    mend()
    await signIn()
    await expect(page).toHaveURL('/')
    await page.goto(place.address)
    await place.open?.(page)
  },
  async 'a second tap'({ page, portal, place }: Writer) {
    portal.slow(place.call, 300)
    await page.getByRole('button', { name: place.send, exact: true }).last().dblclick()
  },
}
type Interruption = keyof typeof interruptions

async function isThanked(page: Page, { thanks }: Place, expected: boolean) {
  if (thanks)
    await expect(page.getByText(thanks, { exact: true })).toBeVisible({ visible: expected })
}

/** Only the first signs in by hand, the others begin with what its phone kept. */
let kept: { session: [string, number]; entries: [string, string][] } | undefined

async function begin(page: Page, portal: Portal, signIn: () => Promise<void>) {
  if (kept) {
    portal.world.sessions.set(...kept.session)
    return page.addInitScript((entries) => {
      if (sessionStorage.getItem('begun')) return
      sessionStorage.setItem('begun', '1')
      for (const [name, value] of entries) localStorage.setItem(name, value)
    }, kept.entries)
  }
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  // What the app keeps is written as its page goes.
  await page.goto('/settings')
  const entries = await page.evaluate(() => Object.entries(localStorage))
  kept = { session: [...portal.world.sessions][0]!, entries }
}

/** On the screen, as text or in a field. */
const isWritten = (page: Page) =>
  page.evaluate((words) => {
    const fields = [...document.querySelectorAll('textarea, input')] as HTMLInputElement[]
    return [document.body.innerText, ...fields.map(({ value }) => value)].join().includes(words)
  }, words)

/** What the app would offer once more. */
const drafts = (page: Page) =>
  page.evaluate(() =>
    Object.entries(localStorage)
      .filter(([name]) => name.startsWith('quorvane.drafts/'))
      .join('\n'),
  )

for (const [name, place] of Object.entries(places)) {
  for (const [interruption, interrupt] of Object.entries(interruptions)) {
    if (place.except?.[interruption as Interruption]) continue

    test(`${name}: ${interruption}`, async ({ page, portal, phone, setOnline, signIn }) => {
      const arrived = () => {
        const plain = (_: string, value: unknown) =>
          value instanceof Map || value instanceof Set ? [...value] : value
        return JSON.stringify(place.kept(portal.world), plain).split(words).length - 1
      }
      const send = (options?: { timeout: number }) =>
        page.getByRole('button', { name: place.send, exact: true }).last().click(options)
      place.prepare?.(portal.world)
      await begin(page, portal, signIn)
      await page.goto(place.address)
      await place.open?.(page)
      await place.write(page)

      await interrupt({ page, portal, phone, setOnline, signIn, place, send, arrived })
      await expect.poll(async () => arrived() > 0 || (await isWritten(page))).toBe(true)
      // What waited for the network goes out by itself.
      await expect
        .poll(arrived, { timeout: 1500 })
        .toBe(1)
        .catch(() => {})
      if (arrived() === 0) {
        const ok = page.getByRole('alertdialog').getByRole('button', { name: 'Ok' })
        if (await ok.isVisible()) await ok.click()
        const hasFailed = await page.getByText('Не отправлено').isVisible()
        await (hasFailed && place.again ? place.again(page) : send())
      }
      await expect.poll(arrived).toBe(1)
      if (!interruption.includes('on their way'))
        await expect.poll(() => drafts(page)).not.toContain(words)
      expect(arrived()).toBe(1)
    })
  }
}
