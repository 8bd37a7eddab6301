import type { Page } from '@playwright/test'
import { answered, chooseFiles, expect, file, open, readTo, test, type } from './journey'

const card = (page: Page, title: string) =>
  page.getByRole('article').filter({ has: page.getByRole('link', { name: title, exact: true }) })

async function chooseAction(page: Page, title: string, action: string) {
  await card(page, title).getByRole('button', { name: 'Действия с постом' }).click()
  await page.getByRole('dialog').getByRole('button', { name: action }).click()
}

async function attach(page: Page, ...names: string[]) {
  const button = page.getByRole('region', { name: 'Файлы' }).getByRole('button').last()
  await chooseFiles(
    button,
    names.map((name) => file(name, 'text/plain')),
  )
}

const pie = 'Покупатель, который вернулся с пирогом'
const own = 'Пять вопросов, которые продают лучше скидки'

test('posts by category and order, subscription to an author, comments from a card', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/blogs?category=2')
  await expect(page.getByRole('tab', { name: 'Истории из магазинов' })).toHaveAttribute(
    'aria-selected',
    'true',
  )
  await expect(card(page, pie)).toBeVisible()
  await expect(card(page, own)).toHaveCount(0)

  for (const order of ['DESC', 'ASC']) {
    await page.getByRole('article').last().scrollIntoViewIfNeeded()
    await page.getByRole('button', { name: 'Сортировка' }).click()
    await page.getByRole('dialog').getByRole('button', { name: 'По просмотрам' }).click()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect
      .poll(() => {
        const query = portal.requests.filter(({ path }) => path === '/api/v1/blogs').at(-1)!.query
        return [query.get('sort'), query.get('order'), query.get('category')]
      })
      .toEqual(['views', order, '2'])
    // The sorted list is shown from its top.
    await expect(page.getByRole('article').first()).toBeInViewport({ ratio: 0.9 })
  }
  await page.getByRole('button', { name: 'Сортировка' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Сбросить сортировку' }).click()

  const restore = portal.fail('POST /api/v1/blogs/subscribe/5', 403, { message: 'Нельзя' })
  await chooseAction(page, pie, 'Подписаться на автора')
  await expect(page.getByText('Нельзя')).toBeVisible()
  restore()
  portal.loseAnswer('POST /api/v1/blogs/subscribe/5', { times: 1 })
  await chooseAction(page, pie, 'Подписаться на автора')
  await expect(page.getByText('Вы подписались')).toBeVisible()
  await page.getByRole('button', { name: 'Отлично' }).click()
  expect([...portal.world.blogs.subscriptions]).toEqual(['1 5'])

  await chooseAction(page, pie, 'Посты автора')
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(['Роман Ветров'])
  await readTo(page.getByRole('article'), pie)
  await card(page, pie).getByRole('button', { name: 'Комментарии' }).click()
  await expect(page).toHaveURL('/blogs/500')
  await expect(page.getByRole('dialog')).toContainText(/комментари/)
})

test('an own post can be hidden, shown and deleted; a refused deletion restores it', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  // Few enough for the first page in any order.
  portal.world.blogs.posts = portal.world.blogs.posts.filter(({ id }) => [499, 501].includes(id))
  await open(page, signIn, '/blogs')
  const find = () => portal.world.blogs.posts.find(({ title }) => title === own)
  portal.loseAnswer('POST /api/v1/blogs/*/visibility', { times: 1 })
  await chooseAction(page, own, 'Скрыть')
  await expect(card(page, own).getByText('Пост скрыт')).toBeVisible()
  await expect.poll(() => find()!.isHidden).toBe(true)
  await page.getByRole('button', { name: 'Отменить' }).click()
  await expect.poll(() => find()!.isHidden).toBe(false)

  const remove = async () => {
    await page.getByRole('button', { name: 'Удалить', exact: true }).last().click()
    await expect(page.getByText('Пост удалён').first()).toBeVisible()
  }
  const restore = portal.fail('POST /api/v1/blogs/*/delete', 403, { message: 'Нельзя' })
  await chooseAction(page, own, 'Удалить')
  await remove()
  await expect(card(page, own)).toHaveCount(0)
  await expect(page.getByText('Нельзя')).toBeVisible()
  await expect(card(page, own)).toBeVisible()
  restore()

  await card(page, own).getByRole('link', { name: own }).click()
  await expect(page).toHaveURL('/blogs/499')
  // The list fades out while the post loads.
  const menu = page.getByRole('button', { name: 'Действия с постом' })
  await expect(menu).toHaveCount(1)
  await menu.click()
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click()
  await remove()
  await expect(page).toHaveURL('/blogs')
  expect(find()).toBeUndefined()

  const draft = 'Черновик про витрины'
  await card(page, draft).getByRole('link', { name: draft }).click()
  await expect(page).toHaveURL('/blogs/501')
  await expect(menu).toHaveCount(1)
  await setOnline(false)
  await menu.click()
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click()
  await remove()
  await expect(page).toHaveURL('/blogs')
  // The app restarts before the portal has deleted it.
  const answer = portal.delay('POST /api/v1/blogs/*/delete', 60_000)
  await setOnline(true)
  await page.reload()
  await expect(card(page, draft)).toBeVisible()
  answer()
  await expect(card(page, draft)).toHaveCount(0)
  const drafts = () => portal.world.blogs.posts.filter(({ title }) => title === draft)
  await expect.poll(drafts).toEqual([])
})

test('a new post: leaving asks, a refused one stays in the editor, "back" from the saved one opens the list', async ({
  page,
  signIn,
  portal,
  phone,
  setOnline,
}) => {
  portal.world.blogs.posts = portal.world.blogs.posts.filter(({ id }) => id === 502)
  await open(page, signIn, '/blogs')
  // The post is scheduled.
  await expect(card(page, 'Планы на весну: чем удивим гостей')).toContainText(/ в \d\d:\d\d/)
  await page.getByRole('button', { name: 'Написать пост' }).click()
  const publish = page.getByRole('button', { name: 'Опубликовать' })
  await expect(publish).toBeDisabled()
  await page.getByLabel('Заголовок').fill('Утро на складе')
  await page.getByLabel('Краткое описание').fill('Кофе, рассвет и первый грузовик')
  const text = page.locator('[contenteditable=true]')
  await text.click()
  await type(text, 'Солнце встаёт в семь, мы — в шесть.')

  // "Back" closes an open list before it asks.
  await page.getByRole('combobox', { name: 'Категория' }).click()
  await expect(page.getByRole('listbox')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('listbox')).toBeHidden()
  await expect(page.getByRole('alertdialog')).toBeHidden()
  await phone.pressBack()
  await expect(page.getByText('Изменения не сохранятся.')).toBeVisible()
  await page.getByRole('button', { name: 'Отмена' }).click()
  await expect(page).toHaveURL('/blogs/edit')

  await attach(page, 'Архив.ZIP', 'План.txt')
  await expect(page.getByText('Файлы такого типа загрузить нельзя')).toBeVisible()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByText('План.txt')).toBeVisible()

  const restore = portal.fail('POST /api/v1/blogs', 400, { message: 'Слишком рано' })
  await publish.click()
  await expect(page.getByText('Слишком рано')).toBeVisible()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByLabel('Заголовок')).toHaveValue('Утро на складе')
  restore()
  await publish.dblclick()
  await expect(page.getByText('Пост создан')).toBeVisible()
  await expect(page).toHaveURL('/blogs/503')
  const written = portal.world.blogs.posts.filter(({ title }) => title === 'Утро на складе')
  expect(written).toMatchObject([{ files: [1], isHidden: false, category: null }])

  await phone.pressBack()
  await expect(page).toHaveURL('/blogs')
  await expect(card(page, 'Утро на складе')).toBeVisible()

  await chooseAction(page, 'Утро на складе', 'Изменить')
  await attach(page, 'Смена.txt')
  await expect(page.getByText('Смена.txt')).toBeVisible()
  await page.getByText('Пост доступен').click()
  // Restarts the app without a network.
  await setOnline(false)
  await page.reload()
  await expect(page.getByText('Смена.txt')).toBeVisible()
  await setOnline(true)
  // The change is saved, but the answer is lost.
  portal.loseAnswer('POST /api/v1/blogs/*')
  await publish.click()
  await expect(page.getByText('Пост изменён')).toBeVisible()
  await expect(page.getByText('Пост скрыт')).toBeVisible()
  await phone.pressBack()
  await expect(page).toHaveURL('/blogs')
})

test('a draft keeps its files after a restart, and is sent only with all of them', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/blogs/edit')
  const publish = page.getByRole('button', { name: 'Опубликовать' })
  const text = page.locator('[contenteditable=true]')
  await page.getByLabel('Заголовок').fill('Утро на складе')
  await page.getByLabel('Краткое описание').fill('Кофе, рассвет и первый грузовик')
  await text.click()
  await page.keyboard.insertText('Солнце '.repeat(800))
  await expect(page.getByText('5599/5000')).toBeVisible()
  await expect(publish).toBeDisabled()
  const restoreUpload = portal.fail('POST /api/v1/blogs/uploadFile', 504)
  await attach(page, 'План.txt')
  const again = page.getByRole('button', { name: 'Загрузить ещё раз' })
  await expect(again).toBeVisible()

  // The draft is there again after a new sign-in.
  portal.world.sessions.clear()
  await page.reload()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click()
  await signIn()
  await expect(page).toHaveURL('/')
  await page.goto('/blogs/edit')
  await expect(page.getByText('5599/5000')).toBeVisible()
  await text.click()
  await page.keyboard.press('Control+A')
  await page.keyboard.insertText('Солнце встаёт в семь')
  await expect(again).toBeVisible()
  await publish.click()
  await expect(page.getByText('Не все файлы загрузились')).toBeVisible()
  restoreUpload()
  await again.click()
  await expect(again).toHaveCount(0)

  // After leaving while it is sent, an error is shown and the draft stays.
  const restore = portal.fail('POST /api/v1/blogs', 504)
  const answer = portal.delay('POST /api/v1/blogs', 20_000)
  await publish.click()
  await page.getByRole('button', { name: 'Назад' }).click()
  await expect(page).toHaveURL('/blogs')
  answer()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  restore()
  await page.getByRole('button', { name: 'Написать пост' }).click()
  // The post is saved, but the answer is lost.
  portal.loseAnswer('POST /api/v1/blogs')
  await publish.click()
  await expect(page.getByText('Пост создан')).toBeVisible()
  const posts = portal.world.blogs.posts.filter(({ title }) => title === 'Утро на складе')
  expect(posts).toMatchObject([{ text: '<p>Солнце встаёт в семь</p>', files: [1] }])
  await page.goto('/blogs/edit')
  await expect(page.getByLabel('Заголовок')).toHaveValue('')
})

test('a post isn’t sent while the app asks whether to leave', async ({ page, signIn, portal }) => {
  await open(page, signIn, '/blogs/edit')
  await page.getByLabel('Заголовок').fill('Утро на складе')
  await page.getByLabel('Краткое описание').fill('Кофе, рассвет и первый грузовик')
  await page.locator('[contenteditable=true]').click()
  await page.keyboard.insertText('Солнце встаёт в семь')
  const finishUpload = portal.delay('POST /api/v1/blogs/uploadFile', 20_000)
  await attach(page, 'План.txt')
  await page.getByRole('button', { name: 'Опубликовать' }).click()
  await page.getByRole('button', { name: 'Назад' }).click()
  const leave = page.getByRole('button', { name: 'Уйти' })
  await expect(leave).toBeVisible()
  const uploaded = answered(page, /uploadFile/)
  finishUpload()
  await (await uploaded).text()
  await leave.click()
  await expect(page).toHaveURL('/blogs')
  await expect(page.getByRole('article').first()).toBeVisible()
  await expect(card(page, 'Утро на складе')).toHaveCount(0)
})

test('a saved post can’t be sent again while its page still loads', async ({ page, signIn }) => {
  let load = () => {}
  const loading = new Promise<void>((resolve) => (load = resolve))
  await page.route('**/assets/BlogsItemPage-*.js', async (route) => {
    await loading
    await route.continue()
  })
  await open(page, signIn, '/blogs/edit')
  await page.getByLabel('Заголовок').fill('Утро на складе')
  await page.getByLabel('Краткое описание').fill('Кофе, рассвет и первый грузовик')
  await page.locator('[contenteditable=true]').click()
  await page.keyboard.insertText('Солнце встаёт в семь')
  const publish = page.getByRole('button', { name: 'Опубликовать' })
  await publish.click()
  await expect(page.getByText('Пост создан')).toBeVisible()
  await expect(publish).toBeDisabled()
  load()
  await expect(page).toHaveURL(/\/blogs\/\d/)
})

test('editing a post doesn’t lose a missing text or unknown elements; its category and tags can be cleared', async ({
  page,
  signIn,
  portal,
}) => {
  const post = portal.world.blogs.posts.find(({ title }) => title === own)!
  // Longer than a new post may be.
  const coloured = `<p>Скидка <span style="color: red;">заканчивается</span>${' скоро'.repeat(900)}</p>`
  post.text = ''
  await open(page, signIn, '/blogs/edit/499')
  await expect(page.getByRole('button', { name: 'Обновить' })).toBeVisible()
  await expect(page.getByLabel('Заголовок')).toHaveCount(0)

  post.text = coloured
  post.summary = '<p>Не «что ищете?»,</p><p>а <b>«для какого вечера?»</b></p>'
  const { summary } = post
  await page.getByRole('button', { name: 'Обновить' }).click()
  // The portal sends the pictures without names.
  await expect(page.getByRole('button', { name: 'Удалить Изображение' }).first()).toBeVisible()
  await page.getByRole('button', { name: 'Изменить текст?' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Отмена' }).click()
  await page.getByLabel('Заголовок').fill('Пять вопросов')
  // The first field that can be cleared is the category, the last one the tags.
  await page.getByRole('button', { name: 'Очистить' }).first().click()
  await page.getByRole('button', { name: 'Очистить' }).last().click()
  await page.reload()
  await page.getByRole('button', { name: 'Опубликовать' }).click()
  await expect(page.getByText('Пост изменён')).toBeVisible()
  const cleared = { category: null, tags: [] }
  expect(post).toMatchObject({ title: 'Пять вопросов', summary, text: coloured, ...cleared })
})

test('a queued edit doesn’t overwrite a concurrent change without asking', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  const post = portal.world.blogs.posts.find(({ title }) => title === own)!
  await open(page, signIn, '/blogs/edit/499')
  const text = page.locator('[contenteditable=true]')
  await text.click()
  await type(text, 'Ещё раз: ')
  await page.getByLabel('Заголовок').fill('Пять вопросов')
  post.text = '<p>Два часа работы за столом</p>'
  await page.reload()
  await page.getByRole('button', { name: 'Мои правки' }).click()
  await expect(text).toContainText('Ещё раз: ')
  // Asked once for each change, also if the editor was opened offline.
  await setOnline(false)
  await page.reload()
  await expect(text).toContainText('Ещё раз: ')
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  post.text = '<p>Три часа работы за столом</p>'
  await setOnline(true)
  await page.getByRole('button', { name: 'Новый вариант' }).click()
  await expect(text).toHaveText('Три часа работы за столом')
  await expect(page.getByLabel('Заголовок')).toHaveValue(own)
})

test('an offline like is sent later, also after a restart', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/blogs/500')
  const heart = page.getByRole('button', { name: /Понравилось/ }).first()
  await expect(heart).toHaveAttribute('aria-pressed', 'false')
  const { likes } = portal.world.blogs.posts.find(({ id }) => id === 500)!
  const before = likes.size
  await setOnline(false)
  await heart.click()
  await expect(heart).toHaveAttribute('aria-pressed', 'true')
  await page.goto('/')
  await setOnline(true)
  await expect.poll(() => likes.size).toBe(before + 1)
})
