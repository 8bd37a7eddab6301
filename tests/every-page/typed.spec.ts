import type { Page } from '@playwright/test'
import { textile } from '../../portal/test-questions'
import type { World } from '../../portal/world'
import { chooseFiles, expect, open, press, test, writeIn } from '../journey'

/**
 * Forms: the page, buttons that open the form there, and what else is needed. Add a row for a new form, but not
 * for passwords: they are never kept.
 */
interface Form {
  at: string
  opens?: (string | RegExp | ((page: Page) => Promise<unknown>))[]
  prepare?: (world: World) => unknown
  /** Answers besides texts: choices, files. */
  fill?: (page: Page) => Promise<unknown>
  /** A search: "back" to it restores it, but it ends when its page, tab or window is left. */
  isSearch?: boolean
}
const attach = (name: string | RegExp) => (page: Page) =>
  chooseFiles(page.getByRole('button', { name }).last())
const check = (text: string | RegExp) => (page: Page) => page.getByText(text).last().click()
const first = (name: string | RegExp) => (page: Page) =>
  page.getByRole('button', { name }).first().click()

const forms: Record<string, Form> = {
  'a comment': { at: '/lesson/lix45', opens: [/^Комментарии/], fill: attach('Прикрепить файл') },
  'a document request': { at: '/document/27', fill: attach(/^Прикрепить/) },
  'a pulse post': { at: '/pulse', opens: [/Анна, что нового/], fill: attach(/^Файл/) },
  'a blog post': { at: '/blogs/edit' },
  'a change of a blog post': { at: '/blogs/edit/499' },
  'a community post': { at: '/community/1/new' },
  'a message': { at: '/', opens: [/^Коннект/, /^Марина Белкина/] },
  'a goal': { at: '/plans/my_goals', opens: ['Создать цель'] },
  'a comment on a goal': { at: '/plans/my_plans', opens: [first('Добавить комментарий')] },
  'a change of a goal': {
    at: '/plans/my_goals',
    prepare: ({ developmentPlans }) => developmentPlans.goals.splice(0, 3),
    opens: [first('Действия'), 'Изменить'],
  },
  'a development plan': {
    at: '/plans/modify/create/1',
    prepare: ({ developmentPlans }) => (developmentPlans.plans = []),
  },
  'the result of a plan': { at: '/plans/team/3/my_plans', opens: ['Завершить'] },
  'a congratulation': { at: '/birthday/today', opens: [first('Поздравить')] },
  'an award': { at: '/stars/user/12', opens: ['Наградить'] },
  'the search of people to award': { at: '/stars', opens: ['Найти и наградить'], isSearch: true },
  'a change of an award': { at: '/stars/user/11', opens: [check('спасибо за утро без паники')] },
  'a congratulation on home': { at: '/', opens: [first('Поздравить')] },
  'a change of a comment on a photo': {
    at: '/photoreports/my/department/1/report/130',
    prepare: ({ photoReports }) => {
      const zones = photoReports.reports.flatMap(({ zones }) => zones)
      for (const { photos } of zones.flatMap((zone) => [zone, ...zone.subZones]))
        for (const { history } of photos) for (const entry of history) entry.authorId = 1
    },
    opens: [
      first(/^На доработке/),
      (page) =>
        page
          .getByRole('tab', { name: /Комментарии/ })
          .last()
          .click(),
      'Изменить',
    ],
  },
  'a message to the support': { at: '/tech-support' },
  'a task answer': { at: '/task/3', opens: ['Взяться за задание'], fill: attach(/^Файл/) },
  'a mentor’s comment': {
    at: '/quest/mentor/181/student/12',
    opens: ['Проверить', 'Оценить', 'На доработку', 'Да, конечно!'],
  },
  'an answer of a survey': {
    at: '/quiz/215',
    opens: [(page) => page.getByRole('link', { name: /^(Поехали|Продолжить)/ }).click()],
    fill: check('Нормально, как обычно'),
  },
  'an open question of a test': {
    at: '/test/51',
    prepare: ({ tests }) => {
      tests.items.find(({ id }) => String(id) === '51')!.questions = textile.slice(-1)
    },
    opens: [/^(Начать|Продолжить) тест/],
  },
  'an event of a quest': {
    at: '/quest/student/176/stage/1762',
    opens: ['Записаться'],
    fill: (page) => page.getByRole('radio', { name: /ответы$/ }).check(),
  },
  'an answer about a colleague': {
    at: '/feedback360/evaluating/14/assessment/229/rate',
    prepare({ feedback360 }) {
      const colleague = feedback360.campaigns[0]!.participants.find(({ userId }) => userId === 14)!
      const answers = [11, 12, 13, 14, 15, 16].map(
        (id) => [id, { value: 3, dontKnow: false }] as const,
      )
      colleague.evaluations.set(1, {
        isStarted: true,
        isSubmitted: false,
        isRefused: false,
        answers: new Map(answers),
      })
    },
  },
  'a poll': { at: '/', opens: [/Голосования$/], fill: check('Чёрный с чабрецом') },
  'the question of the day': {
    at: '/',
    opens: [/Вопрос дня$/],
    fill: check('Хлопок крупной вязки'),
  },
  'the question after a lesson': {
    at: '/lesson/lbx2s',
    fill: check('С вопроса, для какого дома вещь'),
  },
  'the marks of a photo': {
    at: '/photoreports/inspect/department/2',
    opens: [check(/^Зимняя/), first(/^Новое/)],
    fill: check('Ценники на месте'),
  },
  'a comment on a photo': {
    at: '/photoreports/inspect/department/2',
    opens: [
      check(/^Зимняя/),
      first(/^Новое/),
      (page) => page.getByRole('tab', { name: 'Комментарии' }).last().click(),
    ],
  },
  'a photo report’s name': {
    at: '/photoreports/my/department/1/report/101',
    opens: [(page) => press(page, 'Изменить название').catch(() => {})],
  },
  'a new photo report': { at: '/photoreports/my/department/1', opens: ['Создать фотоотчёт'] },
  'a checklist': {
    at: '/checklists/detail/103/user/3',
    prepare: ({ checklists }) => {
      checklists.exams.find(({ id }) => id === 103)!.checklistId = 1
    },
    fill: check('Частично'),
  },
  'notification settings': {
    at: '/notification-manager',
    prepare: ({ people }) => (people[0]!.isAdministrator = true),
    fill: (page) =>
      page
        .getByRole('article')
        .filter({ hasText: 'Квесты' })
        .getByLabel('Push-уведомления')
        .check(),
  },
  'the search of chats': { at: '/', opens: [/^Коннект/], isSearch: true },
  ...Object.fromEntries(
    `/search /helpful-resources /library /checklists/my /checklists/assigned /checklists/team/14 /photoreports
      /photoreports/my/department/1 /feedback360/manage /feedback360/team /brainbattle /team/173/user/3`
      .split(/\s+/)
      .map((at) => [`the search of ${at}`, { at, isSearch: true }]),
  ),
}

const words = 'Допишу потом'
/** Buttons that send the form or drop something on purpose. */
const ends =
  /^(Отправить|Опубликовать|Сохранить|Подтвердить|Ответить|Завершить|Далее|Следующий вопрос|Создать$|Наград|Изменить награду|Принять|На доработку|Удалить|Убрать|Очистить|Уйти|Не сохранять|Выйти|Закрыть без)/

/** Types into all text fields of the page or topmost window. */
async function write(page: Page) {
  const fields = page
    .locator(
      'textarea, [contenteditable=true], input:not([type=radio], [type=checkbox], [type=file], [type=range], [readonly])',
    )
    .and(page.locator(':not([inert] *, ion-menu *, :disabled)'))
    .filter({ visible: true })
  await fields
    .first()
    .waitFor({ timeout: 5000 })
    .catch(() => {})
  for (const field of await fields.all())
    if (await field.evaluate((element) => element.matches('[contenteditable]')))
      await writeIn(field, words)
    else await field.fill((await field.getAttribute('inputmode')) === 'decimal' ? '12' : words)
}

/** The texts, choices and files of all fields. */
const written = (page: Page) =>
  page.evaluate(() => {
    const shown = (selector: string) =>
      [...document.querySelectorAll<HTMLInputElement>(selector)].filter((element) =>
        element.checkVisibility(),
      )
    const nameOf = (element: HTMLElement) =>
      (element.closest('label') ?? element).textContent!.trim().slice(0, 40)
    return [
      ...shown('input:not([type=radio], [type=checkbox], [type=file]), textarea').map(
        ({ value }) => value,
      ),
      ...shown('[contenteditable=true]').map(nameOf),
      ...shown('input:checked, [role=radio][aria-checked=true]').map(nameOf),
      ...shown('.upload-list li').map(nameOf),
    ].filter((text) => text.trim())
  })

/** Waits until the page has stopped changing. */
const settled = (page: Page) =>
  page
    .evaluate(
      () =>
        new Promise<void>((resolve) => {
          const done = () => {
            observer.disconnect()
            resolve()
          }
          let quiet = setTimeout(done, 450)
          const observer = new MutationObserver(() => {
            clearTimeout(quiet)
            quiet = setTimeout(done, 450)
          })
          observer.observe(document, { childList: true, subtree: true, attributes: true })
          setTimeout(done, 4000)
        }),
    )
    .catch(() => page.waitForTimeout(1000))

const layers = (page: Page) =>
  page.locator('[role$=dialog], [role=menu], [role=listbox]').filter({ visible: true }).count()

/** Links and buttons of the page or topmost window, one of each kind. Taps the one with the given name. */
const targets = (page: Page, tapped?: string) =>
  page.evaluate(
    ([tapped, ends]) => {
      const found = new Map<string, HTMLElement>()
      const kinds = new Set<string>()
      for (const element of document.querySelectorAll<HTMLElement>(
        'a, button, summary, label, [role=tab], [role=option], [role=menuitem]',
      )) {
        const name = (element.ariaLabel ?? element.textContent ?? '').trim().slice(0, 40)
        const kind = element.className + name.replaceAll(/\d+/g, '').slice(0, 12)
        if (
          element.closest('[inert], ion-menu, [role=toolbar], :disabled') ||
          element.matches('label:has([type=radio], :checked)') ||
          !element.checkVisibility() ||
          kinds.has(kind)
        )
          continue
        kinds.add(kind)
        found.set(name || kind, element)
      }
      if (tapped === undefined)
        return [...found.keys()].filter((name) => !new RegExp(ends).test(name))
      const element = found.get(tapped)
      element?.scrollIntoView({ block: 'center' })
      const { left, top, width, height } = element?.getBoundingClientRect() ?? new DOMRect()
      return [String(left + width / 2), String(top + height / 2)]
    },
    [tapped, ends.source] as const,
  )

test.describe.configure({ mode: 'parallel' })
test.use({ taps: false, actionTimeout: 4000 })
for (const [name, { at, opens = [], prepare, fill, isSearch }] of Object.entries(forms))
  test(`no tap loses ${name}`, async ({ page, signIn, portal, phone }) => {
    test.setTimeout(1_200_000)
    const found: string[] = []
    prepare?.(portal.world)
    await open(page, signIn, '/')

    const begin = async () => {
      for (const step of opens)
        await (typeof step === 'function' ? step(page) : press(page, step)).catch(() => {})
      await settled(page)
    }
    let before: string[] = []
    let [here, depth] = ['', 0]
    const visit = async (address: string) => {
      await phone.openLink(`com.quorvane.veltrano://${address}`)
      await settled(page)
    }
    async function start() {
      await page.goto('/about')
      await page.getByRole('heading').first().waitFor()
      await settled(page)
      await page.evaluate(() => {
        for (const name of Object.keys(localStorage))
          if (name.startsWith('quorvane.drafts')) localStorage.removeItem(name)
      })
      await visit(at)
      await begin()
      await write(page)
      await fill?.(page)
      await settled(page)
      ;[before, here, depth] = [await written(page), page.url(), await layers(page)]
    }
    const missing = async () => {
      const now = await written(page)
      return before.filter((text) => !now.some((one) => one.includes(text)))
    }

    /** Comes back as a user would, who keeps what they are asked about. */
    async function comeBack() {
      let lost: string[] = []
      for (let step = 0; step < 7; step++) {
        const [count, url] = [await layers(page), page.url()]
        lost = await missing()
        if (!lost.length && count === depth && url === here) return lost
        const isAway = url !== here && !url.endsWith('/about') && step < 2
        if (count > depth || (count && isAway)) await phone.pressBack()
        else if (isAway) await page.goBack()
        else if (url !== here) {
          await visit(at)
          await begin()
        } else if (step > 4) return lost
        else await begin()
        await settled(page)
      }
      return lost.length ? lost : ['(the form isn’t open)']
    }
    /** Does something around the form, then looks whether all is still there. Returns what has opened. */
    async function attempt(what: string, act: () => Promise<unknown>) {
      await act()
      await settled(page)
      const opened = (await layers(page)) > depth ? await targets(page) : []
      const lost = await comeBack()
      if (!lost.length) return opened
      found.push(`${what}: lost "${lost.join('", "')}"`)
      console.log(`  ${name}, ${found.at(-1)}`)
      await start()
      return opened
    }
    async function tap(target: string, taps = 1) {
      const [x, y] = await targets(page, target)
      for (; taps > 0; taps--) {
        await page.touchscreen.tap(Number(x), Number(y))
        await page.waitForTimeout(taps > 1 ? 120 : 0)
      }
    }

    await start()
    console.log(`${name}: ${before.join(' | ')}`)
    expect(before.length).toBeGreaterThan(0)
    await attempt('beside', () => page.touchscreen.tap(195, 12))
    if (!isSearch) {
      await attempt('the phone’s back', () => phone.pressBack())
      await attempt('back and forward', async () => {
        await page.goBack()
        await settled(page)
        if ((await layers(page)) <= depth) await page.goForward()
      })
      await attempt('a link', async () => {
        await visit('/settings')
        await visit(at)
        await begin()
      })
    }
    for (const target of await targets(page)) {
      const isTab = (await page.getByRole('tab', { name: target }).count()) > 0
      if (isSearch && (isTab || /^(Закрыть|Назад)$/.test(target))) continue
      for (const entry of (await attempt(target, () => tap(target, 2))).slice(0, 7))
        await attempt(`${target} › ${entry}`, async () => {
          await tap(target)
          await settled(page)
          await tap(entry)
        })
    }
    expect(found.join('\n')).toBe('')
  })
