import type { Locator, Page } from '@playwright/test'
import type { Portal } from '../../portal'
import { expect, open, secondWindow, test, writeIn } from '../journey'

/** What the first screen of a page shows: its texts, and which buttons are pressed. Not what changes by itself. */
const shownOn = (page: Page) =>
  page.evaluate(() => {
    const texts: string[] = []
    const isSeen = (element: Element) => {
      const { top, bottom, left, right } = element.getBoundingClientRect()
      const isOwn = !element.closest(
        'script, style, ion-menu, [role=status], [role=dialog], .qv-slide-banners, :has(> [aria-label=Просмотры])',
      )
      const isInside = top < innerHeight - 80 && bottom > 0 && left < innerWidth && right > 0
      return isOwn && isInside && element.checkVisibility()
    }
    const walk = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (walk.nextNode()) {
      const text = walk.currentNode.textContent!.trim().slice(0, 50)
      if (
        text &&
        !/назад|минут|только что|сейчас/i.test(text) &&
        isSeen(walk.currentNode.parentElement!)
      )
        texts.push(text)
    }
    for (const button of document.querySelectorAll('[aria-pressed=true], [aria-checked=true]'))
      if (isSeen(button)) texts.push(`✓ ${button.ariaLabel ?? button.textContent?.trim()}`)
    return texts
  })
/** Waits until the page is loaded and changes no more. */
async function loaded(page: Page) {
  let last = ''
  for (let same = 0, tries = 0; same < 2 && tries < 25; tries++) {
    await page.waitForTimeout(500)
    const now = (await shownOn(page)).join('\n')
    const isBusy = await page.locator('[aria-busy=true]:visible').count()
    same = now === last && !isBusy ? same + 1 : 0
    last = now
  }
  return last.split('\n')
}
/** "Back" restores the position. */
const scrollUp = (page: Page) =>
  page.evaluate(() => {
    for (const area of document.querySelectorAll('ion-content'))
      void area.getScrollElement().then((scrolled) => (scrolled.scrollTop = 0))
  })
/** Texts that are only in the first list, each as often as it is there more often. */
function only(a: readonly string[], b: readonly string[]) {
  const rest = [...b]
  return a.filter((text) => {
    const at = rest.indexOf(text)
    if (at >= 0) rest.splice(at, 1)
    return at < 0
  })
}

type Act = (page: Page, portal: Portal) => Promise<unknown>
const all =
  (...steps: Act[]): Act =>
  async (page, portal) => {
    for (const step of steps) await step(page, portal)
  }
/** Taps on what has this name or text, in the topmost window or in a card with the text `of`. */
const tap =
  (name: string | RegExp, of?: string | RegExp): Act =>
  async (page) => {
    const windows = page.locator('[role=dialog]:visible, [role=alertdialog]:visible')
    const find = async (): Promise<Locator | undefined> => {
      const root = of
        ? page.locator('article:visible, li:visible').filter({ hasText: of }).first()
        : (await windows.count())
          ? windows.last()
          : page.locator('body')
      for (const exact of [true, false])
        for (const role of ['button', 'tab', 'option', 'link'] as const) {
          const found = root.getByRole(role, { name, exact }).locator('visible=true').first()
          if (await found.count()) return found
        }
      const text = root.getByText(name).locator('visible=true').first()
      return (await text.count()) ? text : undefined
    }
    await expect
      .poll(async () => (await find()) !== undefined, { message: `${name}`, timeout: 10_000 })
      .toBe(true)
    await (await find())!.click()
    await page.waitForTimeout(400)
  }
const taps = (...names: (string | RegExp)[]) => all(...names.map((name) => tap(name)))
const menu = (entry: string | RegExp, of?: string | RegExp) => all(tap(/^Действия/, of), tap(entry))
const write =
  (text: string, label?: string): Act =>
  (page) =>
    label
      ? page.getByLabel(label).last().fill(text)
      : writeIn(page.locator('[contenteditable=true], textarea').last(), text)

type Action = [what: string, at: string, act: Act]
/** Actions, and the pages that show them. Add a line for each action that is missing. */
const groups: Record<string, { shownBy: string; actions: Action[] }> = {
  lessons: {
    shownBy: '/ /lessons/category/0 /study /plan /plan/216 /saved /profile/me /statistic /rating',
    actions: [
      ['saved', '/lesson/lbx2s', tap('Добавить урок в сохранённое')],
      ['liked', '/lesson/lbx2s', tap(/^Понравилось/)],
      ['answered', '/lesson/lbx2s', taps('С вопроса, для какого дома вещь', 'Ответить')],
    ],
  },
  'quests and tests': {
    shownBy: '/ /tests /study /quests /quest/student/176 /tasks /profile/me',
    actions: [
      ['test saved', '/test/51', tap(/сохранённое/)],
      [
        'test passed',
        '/test/51',
        all(
          async (_, portal) => {
            portal.world.tests.items.find(({ id }) => id === '51')!.questions.splice(1)
          },
          taps('Начать тест', /Извинюсь и предложу/, 'Завершить'),
        ),
      ],
      [
        'event chosen',
        '/quest/student/176/stage/1762',
        all(
          tap('Записаться'),
          (page) => page.getByRole('dialog').getByRole('radio').first().check(),
          tap('Подтвердить'),
        ),
      ],
      [
        'task sent',
        '/task/17712',
        all(tap('Взяться за задание'), write('Готово'), tap('Отправить')),
      ],
    ],
  },
  'dialogues and surveys': {
    shownBy: '/ /dialogs /study /plan /plan/217 /quiz /quiz?category=passed /profile/me',
    actions: [
      ['dialogue liked', '/dialog/38', tap(/^Понравилось/)],
      [
        'dialogue finished',
        '/dialog/38/start',
        all(
          async (_, portal) => {
            portal.world.dialogs.dialogs.find(({ id }) => id === 38)!.steps.splice(0, 3)
          },
          taps(
            'Начать диалог',
            'Выбрать ответ',
            /Рады помочь|Хорошо/,
            'Ответить',
            'Завершить диалог',
          ),
        ),
      ],
      [
        'survey answered',
        '/quiz/215',
        all(
          async (_, portal) => {
            portal.world.quizzes.items.find(({ id }) => id === 215)!.questions.splice(1)
          },
          taps('Поехали!', 'Нормально, как обычно', /Завершить|Следующий/),
        ),
      ],
    ],
  },
  'quests of a mentor': {
    shownBy:
      '/quests?category=mentor /quest/mentor/181 /quest/mentor/181/student/23 /quest/mentor/181/student/12',
    actions: [
      ['test assigned', '/quest/mentor/181/student/23', tap('Назначить заново')],
      [
        'task judged',
        '/quest/mentor/181/student/12',
        taps('Проверить', 'Оценить', 'Зачтено', 'Нет'),
      ],
    ],
  },
  pulse: {
    shownBy: '/ /pulse /profile/me /profile/me/posts /profile/user/5/posts',
    actions: [
      ['liked', '/pulse', tap(/^Понравилось/)],
      ['written', '/pulse', all(tap(/что нового/), write('Ёлка приехала'), tap('Отправить'))],
      ['pinned', '/pulse', all(menu('Закрепить', 'Ёлка приехала'), tap('Закрепить'))],
      ['reported', '/pulse', all(menu(/жал/, 'Потерялась кружка'), taps('Это спам', 'Отправить'))],
    ],
  },
  blogs: {
    shownBy:
      '/ /blogs /blogs/500 /blogs/user/1 /profile/me/posts /profile/user/5 /profile/user/5/posts',
    actions: [
      ['liked', '/blogs/500', tap(/^Понравилось/)],
      ['author followed', '/blogs/500', menu('Подписаться на автора')],
      ['hidden', '/blogs/499', menu('Скрыть')],
      ['written', '/blogs/edit/499', all(write('Планы на лето', 'Заголовок'), tap('Опубликовать'))],
    ],
  },
  communities: {
    shownBy: '/ /community /community/3 /community/1 /profile/me/posts',
    actions: [
      ['deleted', '/community/1', all(tap(/Пять книг/), menu('Удалить'))],
      ['joined', '/community/3', tap('Вступить')],
      ['liked', '/community/1', tap(/^Понравилось/)],
      [
        'written',
        '/community/1/new',
        all(write('Обмен книгами', 'Заголовок'), write('Приносите по одной'), tap('Отправить')),
      ],
    ],
  },
  comments: {
    shownBy: '/ /lessons/category/0 /news/category/0 /profile/me',
    actions: [
      [
        'written',
        '/lesson/lbx2s',
        all(tap(/^Комментарии/), write('Возьму на заметку'), tap('Отправить')),
      ],
      ['on news', '/news/41', all(tap(/^Комментарии/), write('Отлично'), tap('Отправить'))],
      ['deleted', '/news/41', all(tap(/^Комментарии/), menu('Удалить', 'Отлично'))],
    ],
  },
  events: {
    shownBy: '/ /events /event/19 /study /profile/me',
    actions: [
      ['signed up', '/event/19', tap('Записаться')],
      ['liked', '/event/19', tap(/^Понравилось/)],
    ],
  },
  catalogue: {
    shownBy:
      '/catalog /catalog/1 /catalog/cart /catalog/orders /profile/me /statistic /statistic/catalogScore /rating',
    actions: [
      ['in the cart', '/catalog/1', tap('Добавить')],
      ['ordered', '/catalog/cart', tap('Оформить заказ')],
    ],
  },
  thanks: {
    shownBy:
      '/ /stars /stars/user/12 /stars/results /profile/user/12 /birthday/today /birthday /birthday/user/3 /rating',
    actions: [
      [
        'star given',
        '/stars/user/12',
        all(taps('Наградить', 'Плечо коллеги'), write('За кассу', 'За что?'), tap('Наградить')),
      ],
      [
        'congratulated',
        '/birthday/user/3',
        all(tap('Поздравить'), write('С днём рождения!'), tap('Отправить')),
      ],
    ],
  },
  goals: {
    shownBy:
      '/plans/my_goals /plans/my_plans /plans/my_team /plans/employees /plans/team/2/my_goals /plans/team/2/my_plans /',
    actions: [
      ['plan approved', '/plans/team/2/my_plans', taps('Согласовать', 'Отлично')],
      ['goal finished', '/plans/team/2/my_goals', all(menu('Завершить', /План/), tap('Завершить'))],
    ],
  },
  evaluations: {
    shownBy: '/feedback360/assessment /feedback360/evaluating /feedback360/team /',
    actions: [
      [
        'refused',
        '/feedback360/evaluating',
        taps('Отказаться: Ольга Журавлёва', 'Отказаться', 'Отказаться'),
      ],
      [
        'begun',
        '/feedback360/evaluating',
        all(
          tap('Оценить', 'Айгуль Асанова'),
          taps('Начать оценку', 'Не могу ответить', 'Далее'),
          (page) => page.goBack(),
          tap('Уйти'),
        ),
      ],
      [
        'colleagues approved',
        '/feedback360/assessment',
        taps('Выбрать коллег', 'Подтвердить список', 'Подтвердить', 'Ко всем оценкам'),
      ],
    ],
  },
  checklists: {
    shownBy:
      '/checklists/assigned /checklists/team /checklists/my /checklists/team/14 /checklists/team/3 /',
    actions: [
      [
        'begun',
        '/checklists/team/14',
        taps('Аттестовать', 'Обслуживание покупателя', 'Аттестовать', 'Да'),
      ],
      [
        'published',
        '/checklists/team/3',
        all(
          async (_, portal) => {
            const { exams } = portal.world.checklists
            exams[2]!.answers = exams[5]!.answers
          },
          taps('Кассовая дисциплина', 'Опубликовать', 'Опубликовать'),
        ),
      ],
    ],
  },
  'photo reports and team': {
    shownBy:
      '/photoreports/my /photoreports/my/department/1 /photoreports/my/department/1/report/101 /photoreports/inspect/department/2/report/735 /team /team/173 /team/173/user/2?category=test',
    actions: [
      ['photo deleted', '/photoreports/my/department/1/report/101', taps(/^Новое/, 'Удалить фото')],
      [
        'photo judged',
        '/photoreports/inspect/department/2/report/735',
        taps(/^Новое/, /Ценники/, 'Принять'),
      ],
      [
        'report created',
        '/photoreports/my/department/1',
        all(
          tap('Создать фотоотчёт'),
          (page) => page.getByRole('dialog').getByRole('combobox').click(),
          taps('Выкладка торгового зала', 'Создать'),
        ),
      ],
      [
        'assigned',
        '/team/173/user/2?category=test',
        all(tap(/^Назначить/, 'Просрочен'), tap('Назначить')),
      ],
    ],
  },
  library: {
    shownBy: '/ /library /library/category/3 /documents /document/27 /helpful-resources',
    actions: [
      ['link unpinned', '/helpful-resources', menu('Открепить')],
      [
        'file viewed',
        '/library/category/3',
        all(
          async (page, portal) => {
            for (const file of portal.world.library.files) file.seenBy.clear()
            const folder = page.getByRole('article').filter({ hasText: 'Охрана труда' })
            await folder.getByRole('link').first().click()
          },
          tap(/План эвакуации\.JPG/),
        ),
      ],
      ['document sent', '/document/27', taps('Отправить заявку', 'К документам')],
    ],
  },
  profile: {
    shownBy: '/ /notifications /profile/me /pulse /profile/me/posts /settings /about /rating',
    actions: [
      ['notifications read', '/notifications', tap(/прочитан/)],
      ['messages read', '/', taps(/^Коннект/, 'Тимур Сафин')],
      ['status', '/profile/me', taps('Установить статус', 'На обучении')],
      [
        'photo',
        '/profile/me',
        all(
          tap('Посмотреть фото'),
          (page) => page.keyboard.press('ArrowRight'),
          taps('Действия с фото', 'Установить это фото'),
        ),
      ],
    ],
  },
  home: {
    shownBy: '/ /profile/me /profile/user/5 /blogs/500 /blogs /rating',
    actions: [
      ['poll answered', '/', taps('Голосования', 'Чёрный с чабрецом', 'Ответить')],
      ['question of the day', '/', taps('Вопрос дня', 'Верблюжью шерсть', 'Ответить')],
      ['followed', '/profile/user/5', taps(/^Подписаться/, 'Всё', 'Применить')],
    ],
  },
}

test.describe.configure({ mode: 'parallel' })
for (const way of ['"back"', 'a link'])
  for (const [name, { shownBy, actions }] of Object.entries(groups))
    test(`all pages show actions: ${name}, opened by ${way}`, async ({
      page,
      signIn,
      phone,
      portal,
    }) => {
      test.setTimeout(900_000)
      page.setDefaultTimeout(12_000)
      const found: string[] = []
      const visit = (address: string, by = phone) =>
        by.openLink(`com.quorvane.veltrano://${address}`)
      await page.setViewportSize({ width: 390, height: 1400 })
      // Some lists are kept for a minute, in which a user does all this.
      await page.addInitScript(() => {
        const [start, { now }] = [Date.now(), Date]
        Date.now = () => start + (now() - start) / 20
      })
      await open(page, signIn, '/')
      const pages = shownBy.split(' ')
      // The app knows these pages from before.
      for (const address of pages) {
        await visit(address)
        await loaded(page)
      }
      for (const [what, at, act] of actions) {
        await visit(at)
        await loaded(page)
        const from = portal.requests.length
        await act(page, portal).catch(({ message }: Error) =>
          found.push(`- ${what}: ${message.split('\n').slice(0, 3).join(' ').slice(0, 250)}`),
        )
        await loaded(page)
        const sent = portal.requests.slice(from).filter(({ method }) => method !== 'GET')
        console.log(`${name}, ${what}:`, sent.map(({ path }) => path).join(', ') || 'nothing sent')
      }
      // Another window begins anew: it has only what the portal says.
      const other = await secondWindow(page, portal)
      await other.window.setViewportSize({ width: 390, height: 1400 })
      await other.window.goto('/about')
      await expect(other.window.getByRole('heading', { level: 1 })).toBeVisible({ timeout: 30_000 })
      // It loads the numbers of new messages and notifications once.
      await other.window.waitForTimeout(3000)
      const real = new Map<string, string[]>()
      for (const address of pages) {
        await visit(address, other.phone)
        real.set(address, await loaded(other.window))
      }
      const menuOf = (page: Page) => page.locator('ion-menu .user').first().textContent()
      const realMenu = await menuOf(other.window)
      await other.window.close()
      await page.bringToFront()

      await visit('/')
      await page.getByRole('button', { name: 'Меню' }).last().click()
      await expect
        .poll(() => menuOf(page), { timeout: 5000 })
        .toBe(realMenu)
        .catch(async () => found.push(`menu: "${await menuOf(page)}" instead of "${realMenu}"`))
      await phone.pressBack()

      const compare = async (address: string) => {
        const expected = real.get(address)
        if (!expected) return
        let [old, missing] = [['?'], ['?']]
        // A page may show its old state until the portal has answered.
        for (let tries = 0; tries < 12 && old.length + missing.length; tries++) {
          await page.waitForTimeout(500)
          await scrollUp(page)
          const shown = await shownOn(page)
          ;[old, missing] = [only(shown, expected), only(expected, shown)]
        }
        if (old.length + missing.length)
          found.push(
            `${address}: "${old.slice(0, 8).join('", "')}" instead of "${missing.slice(0, 8).join('", "')}"`,
          )
      }
      if (way === 'a link')
        for (const address of pages) {
          await visit(address)
          await compare(address)
        }
      else
        for (let steps = 0, tries = 0, last = ''; tries < 3 && steps < 40; steps++) {
          await phone.pressBack()
          await page.waitForTimeout(400)
          const { pathname, search } = new URL(page.url())
          // It may only have closed a window.
          tries = last === pathname + search ? tries + 1 : 0
          last = pathname + search
          if (tries === 0) await compare(last)
        }
      expect(found.join('\n')).toBe('')
    })
