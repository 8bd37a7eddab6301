import type { Page } from '@playwright/test'
import type { Portal } from '../portal'
import { chooseFiles, expect, file, open, test, type } from './journey'

/** The journeys rely on the order of the comments: newest first. */
test.use({ lists: [] })

/** A lesson with 45 comments. */
const commentedLesson = '/lesson/lix45'

const dialog = (page: Page) => page.getByRole('dialog').first()
const rows = (page: Page) => dialog(page).getByRole('article')
const row = (page: Page, text: string) => rows(page).filter({ hasText: text }).first()
const field = (page: Page) => dialog(page).getByRole('textbox')
const title = (page: Page) => dialog(page).getByRole('heading', { level: 1 })
const button = (page: Page) => page.getByRole('button', { name: /^Комментарии/ })

async function openComments(page: Page, signIn: () => Promise<void>, address = commentedLesson) {
  await open(page, signIn, address)
  await button(page).click()
}

async function write(page: Page, text: string) {
  await field(page).click()
  await page.keyboard.press('Control+End')
  await type(field(page), text)
  await dialog(page)
    .getByRole('button', { name: /Отправить|Сохранить/ })
    .click()
}

async function chooseAction(page: Page, text: string, action: string) {
  await row(page, text).getByRole('button', { name: 'Действия' }).click()
  await page.getByRole('button', { name: action, exact: true }).click()
}

const postRequests = ({ requests }: Portal, path: RegExp) =>
  requests.filter((request) => request.method === 'POST' && path.test(request.path))

test('a user writes, answers and edits comments; the button shows their number', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await page.route('**/assets/engine-*.js', async (route) => {
    await page.waitForTimeout(1000)
    await route.continue()
  })
  await openComments(page, signIn)
  await row(page, 'Подробности есть').getByRole('button', { name: 'Ответить' }).click()
  // Once the editor has loaded.
  await expect(field(page)).toBeFocused()
  await dialog(page).getByRole('button', { name: 'Не отвечать' }).click()
  await expect(title(page)).toHaveText('45 комментариев')

  const restore = portal.fail('POST /api/v1/comment', 500)
  await write(page, 'Возьму на заметку')
  await expect(rows(page).first()).toContainText('Не отправлено')
  await expect(title(page)).toHaveText('45 комментариев')

  // An unsent comment is still there after the window was closed.
  await dialog(page).getByRole('button', { name: 'Назад' }).click()
  await expect(button(page)).toHaveText('45')
  await button(page).click()
  restore()
  await rows(page).first().getByRole('button', { name: 'Повторить' }).click()
  await expect(title(page)).toHaveText('46 комментариев')
  await expect(rows(page).filter({ hasText: 'Возьму на заметку' })).toHaveCount(1)

  // Answering another comment replaces the name.
  await row(page, 'Подробности есть').getByRole('button', { name: 'Ответить' }).click()
  await type(field(page), 'согл')
  await row(page, 'Отлично написано').getByRole('button', { name: 'Ответить' }).click()
  await expect(field(page)).toHaveText('Елена, согл')
  await write(page, 'асна')
  await expect(rows(page).first()).toContainText('Елена, согласна')

  const refuse = portal.fail('POST /api/v1/comment/*', 403, { message: 'Обсуждение закрыто' })
  await chooseAction(page, 'согласна', 'Изменить')
  await expect(field(page)).toBeFocused()
  await write(page, ' полностью')
  await expect(page.getByText('Обсуждение закрыто')).toBeVisible()
  await expect(rows(page).first()).not.toContainText('полностью')
  refuse()
  await dialog(page).getByRole('button', { name: 'Сохранить' }).click()
  await expect(rows(page).first()).toContainText('согласна полностью')
  await expect(rows(page).first()).toContainText('изменено')

  // The comment counts even if the window closes before the portal's answer.
  portal.delay('POST /api/v1/comment', 1500)
  await write(page, 'До завтра')
  await dialog(page).getByRole('button', { name: 'Назад' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(button(page)).toHaveText('48')

  // A queued comment no longer counts after the portal has refused it.
  await button(page).click()
  await setOnline(false)
  await write(page, 'Увидимся')
  await dialog(page).getByRole('button', { name: 'Назад' }).click()
  await expect(button(page)).toHaveText('49')
  portal.fail('POST /api/v1/comment', 403, { message: 'Обсуждение закрыто' })
  await setOnline(true)
  await expect(button(page)).toHaveText('48')
})

test.describe('with a portal that lists the oldest comments first, on short pages', () => {
  test.use({ lists: ['reversed', 'short'] })

  test('a comment whose answer was lost shows once, also after sending it again', async ({
    page,
    signIn,
    portal,
  }) => {
    await openComments(page, signIn)
    await expect(rows(page).first()).toBeVisible()
    for (const name of ['План.pdf', 'Смета.pdf', 'Акт.pdf']) {
      await chooseFiles(dialog(page).getByRole('button', { name: 'Прикрепить файл' }), file(name))
      await expect(dialog(page).getByRole('button', { name: `Удалить ${name}` })).toBeInViewport()
    }
    const restore = portal.loseAnswer('POST /api/v1/comment')
    await write(page, 'Только один раз')
    const again = rows(page).first().getByRole('button', { name: 'Повторить' })
    await expect(again).toBeVisible()
    restore()
    await again.click()
    await expect(title(page)).toHaveText('46 комментариев')
    await expect(rows(page).filter({ hasText: 'Только один раз' })).toHaveCount(1)
    const thread = portal.world.comments.threads.get('lesson/lesson/lix45')!
    expect(thread.filter(({ text }) => text.includes('Только один раз'))).toHaveLength(1)
  })
})

test('a deletion can be undone; after it the next page skips no comment and moves none', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, commentedLesson)
  await expect(button(page)).toBeVisible()
  const me = [...portal.world.sessions.values()][0]!
  portal.world.comments.threads.get('lesson/lesson/lix45')![3]!.authorId = me
  await button(page).click()
  await write(page, 'Пишу первым')
  await expect(title(page)).toHaveText('46 комментариев')
  const own = 'Подробности есть в базе знаний'
  await chooseAction(page, own, 'Удалить')
  await expect(title(page)).toHaveText('45 комментариев')
  await page.getByRole('button', { name: 'Отменить' }).click()
  await expect(rows(page).nth(4)).toContainText(own)
  await expect(title(page)).toHaveText('46 комментариев')

  await chooseAction(page, own, 'Удалить')
  await expect.poll(() => postRequests(portal, /\/delete$/).length, { timeout: 10_000 }).toBe(1)
  await expect(async () => {
    await rows(page).last().scrollIntoViewIfNeeded()
    await expect(rows(page)).toHaveCount(45, { timeout: 1000 })
  }).toPass()
  await expect(title(page)).toHaveText('45 комментариев')
  await expect(rows(page).first()).toContainText('Пишу первым')
})

test('a complaint needs a reason, is confirmed after sending and can be sent once', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await openComments(page, signIn)
  await chooseAction(page, 'Не открывается вторая картинка', 'Пожаловаться')
  const reasons = page.getByRole('alertdialog')
  await expect(reasons.getByRole('button', { name: 'Отправить' })).toBeDisabled()
  await reasons.getByText('Это спам').click()
  const restore = portal.fail('POST /api/v1/comment/*/complain', 502)
  await reasons.getByRole('button', { name: 'Отправить' }).click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  await expect(page.getByText('Жалоба отправлена')).toBeHidden()
  restore()

  // The chosen reason stays after a failure.
  await reasons.getByRole('button', { name: 'Отправить' }).click()
  await page.getByRole('button', { name: 'Отлично' }).click()
  const { body } = postRequests(portal, /complain$/).at(-1)!
  expect((body as FormData).get('subject')).toBe('Это спам')
  await row(page, 'Не открывается вторая картинка')
    .getByRole('button', { name: 'Действия' })
    .click()
  await expect(page.getByRole('button', { name: 'Жалоба отправлена' })).toBeDisabled()
  await page.keyboard.press('Escape')

  // A complaint that waits for the network isn't confirmed yet.
  await setOnline(false)
  await chooseAction(page, 'Отлично написано', 'Пожаловаться')
  await reasons.getByText('Это спам').click()
  await reasons.getByRole('button', { name: 'Отправить' }).click()
  await expect(page.getByText('Данные отправятся позже')).toBeVisible()
  await expect(page.getByText('Спасибо за бдительность')).toBeHidden()
  await setOnline(true)
  await expect.poll(() => postRequests(portal, /complain$/).length).toBe(3)
})

test('a comment may contain only files; cancelling an edit restores them', async ({
  page,
  signIn,
}) => {
  await openComments(page, signIn)
  const button = dialog(page).getByRole('button', { name: 'Прикрепить файл' })
  await chooseFiles(button, file('ПЛАН.PDF'))
  await dialog(page).getByRole('button', { name: 'Отправить' }).click()
  const sent = rows(page).first()
  await expect(sent.getByRole('button', { name: 'Ответить' })).toBeVisible()
  await expect(sent).toContainText('ПЛАН.PDF')

  await chooseAction(page, 'ПЛАН.PDF', 'Изменить')
  await dialog(page)
    .getByRole('button', { name: /Удалить.*ПЛАН/ })
    .click()
  await dialog(page).getByRole('button', { name: 'Не изменять' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Отмена' }).click()
  await dialog(page).getByRole('button', { name: 'Не изменять' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Не сохранять' }).click()
  await expect(sent).toContainText('ПЛАН.PDF')
})

test('editing a comment with a list from the portal’s website keeps its lines', async ({
  page,
  signIn,
  portal,
}) => {
  await openComments(page, signIn)
  await write(page, 'Взять с собой')
  await expect(row(page, 'Взять с собой').getByRole('button', { name: 'Ответить' })).toBeVisible()
  const [own] = portal.world.comments.threads.get('lesson/lesson/lix45')!
  own!.text = '<p>Взять с собой:</p><ul><li>чай</li><li>кофе</li></ul>'
  await dialog(page).getByRole('button', { name: 'Обновить' }).click()
  await chooseAction(page, 'кофе', 'Изменить')
  await write(page, ' и сахар')
  const lines = ['<p>Взять с собой:</p>', '<p>чай</p>', '<p>кофе и сахар</p>']
  await expect.poll(() => own!.text.split(/\s*\n/)).toEqual(lines)
})

test('offline likes and comments are sent later, also after a restart; the draft is restored', async ({
  page,
  signIn,
  setOnline,
  portal,
}) => {
  await openComments(page, signIn)
  await expect(rows(page).first()).toBeVisible()
  await setOnline(false)
  const like = rows(page)
    .first()
    .getByRole('button', { name: /^Понравилось/ })
  const before = Number(await like.textContent())
  await like.click()
  await write(page, 'Пишу из подсобки')
  await expect(rows(page).first()).toContainText('Отправится позже')
  await field(page).click()
  await type(field(page), 'И ещё')
  await dialog(page).getByRole('button', { name: 'Назад' }).click()
  await expect(button(page)).toHaveText('46')

  // The app is restarted.
  await page.reload()
  await setOnline(true)
  await expect.poll(() => postRequests(portal, /\/vote$/).length).toBe(1)
  await expect.poll(() => postRequests(portal, /\/comment$/).length).toBe(1)
  await button(page).click()
  await expect(field(page)).toHaveText('И ещё')
  await expect(title(page)).toHaveText('46 комментариев')
  await expect(
    rows(page)
      .nth(1)
      .getByRole('button', { name: /^Понравилось/ }),
  ).toHaveText(String(before + 1))
})

test('an edit of a deleted comment becomes the draft of a new one', async ({
  page,
  signIn,
  setOnline,
  portal,
}) => {
  await openComments(page, signIn)
  const { threads } = portal.world.comments
  await write(page, 'Прочту')
  await expect(title(page)).toHaveText('46 комментариев')
  await chooseAction(page, 'Прочту', 'Изменить')
  threads.get('lesson/lesson/lix45')!.shift()
  await write(page, ' завтра')
  await expect(page.getByText('Этого на портале больше нет')).toBeVisible()
  await expect(field(page)).toHaveText('Прочту завтра')
  await expect(title(page)).toHaveText('45 комментариев')
  await dialog(page).getByRole('button', { name: 'Отправить' }).click()
  await expect(title(page)).toHaveText('46 комментариев')

  await write(page, 'Возьму')
  await expect(title(page)).toHaveText('47 комментариев')
  await chooseAction(page, 'Возьму', 'Изменить')
  await setOnline(false)
  await write(page, ' на заметку')
  await expect(rows(page).first()).toContainText('Возьму на заметку')
  threads.get('lesson/lesson/lix45')!.shift()
  await setOnline(true)
  await expect(page.getByText('«Возьму на заметку»: Этого на портале больше нет')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(field(page)).toHaveText('Возьму на заметку')
})

test('a push about an answer opens the item’s page, one about a new comment a window over the page', async ({
  page,
  signIn,
  phone,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  const push = (event: string, type: string, id: unknown) =>
    phone.tapPush({ event, data: JSON.stringify({ entity: { type, id }, commentId: 12 }) })

  await push('comment/reply', 'lesson/lesson', 'lix45')
  await expect(page).toHaveURL(commentedLesson)
  await expect(title(page)).toHaveText('45 комментариев')

  await push('comment/post', 'news/news', 7)
  await expect(title(page)).not.toHaveText('45 комментариев')
  await expect(title(page)).toHaveText(/комментари/)
  await expect(page).toHaveURL(commentedLesson)
  await phone.pressBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  // "Back" from the profile of a comment's author shows the comments again.
  await button(page).click()
  await rows(page).first().getByRole('button').first().click()
  await expect(page).toHaveURL(/profile/)
  await phone.pressBack()
  await expect(title(page)).toHaveText('45 комментариев')
})
