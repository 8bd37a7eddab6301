import type { Page } from '@playwright/test'
import { answered, chooseFiles, expect, finger, open, test, type } from './journey'

const card = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })

async function openMenu(page: Page, text: string, entry: string) {
  await card(page, text).first().getByRole('button', { name: 'Действия с постом' }).click()
  await page.getByRole('button', { name: entry, exact: true }).click()
}

test('a new post: its draft stays, also after a refusal; the sent post is first and can be edited', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await open(page, signIn, '/pulse')
  const write = page.getByRole('button', { name: 'Анна, что нового?' })
  await write.click()
  const send = page.getByRole('button', { name: 'Отправить' })
  await expect(send).toBeDisabled()
  await type(page.getByRole('textbox'), 'Завтра привезут ёлку')
  await page.getByRole('button', { name: 'Назад' }).last().click()
  await expect(page.getByRole('textbox')).toBeHidden()

  const restore = portal.fail('POST /api/v1/pulse', 403, { message: 'Сегодня без постов' })
  await write.click()
  await expect(page.getByRole('textbox')).toHaveText('Завтра привезут ёлку')
  await send.click()
  await expect(page.getByText('Сегодня без постов')).toBeVisible()
  restore()
  // The post is saved, but the answer is lost.
  const answer = portal.loseAnswer('POST /api/v1/pulse')
  await send.click()
  await expect(page.getByRole('article').nth(1)).toContainText('Завтра привезут ёлку')
  answer()
  const isIt = ({ text }: { text: string }) => text.includes('Завтра привезут ёлку')
  expect(portal.world.pulse.posts.filter(isIt)).toHaveLength(1)

  await write.click()
  await expect(page.getByRole('textbox')).toHaveText('')
  await phone.pressBack()

  // The post isn't sent while the app asks whether to leave.
  await openMenu(page, 'Завтра привезут ёлку', 'Изменить')
  await type(page.getByRole('textbox'), ' и снег')
  const finishUpload = portal.delay('POST /api/v1/pulse/uploadFile', 60_000)
  await chooseFiles(page.getByRole('button', { name: /^Файл/ }))
  await send.click()
  await phone.pressBack()
  const leave = page.getByRole('alertdialog').getByRole('button', { name: 'Уйти' })
  await expect(leave).toBeVisible()
  const hasArrived = answered(page, /uploadFile/)
  finishUpload()
  await hasArrived
  await leave.click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  expect(portal.world.pulse.posts.find(isIt)!.text).not.toContain('снег')

  // Leaving a changed post asks first. What is typed behind a link isn't part of it.
  const link = '<a href="https://bereg.example">Завтра привезут ёлку</a>'
  portal.world.pulse.posts.find(isIt)!.text = `<p>${link}</p>`
  await page.reload()
  await openMenu(page, 'Завтра привезут ёлку', 'Изменить')
  await type(page.getByRole('textbox'), ' и гирлянды')
  await phone.pressBack()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Отмена' }).click()
  portal.loseAnswer('POST /api/v1/pulse/*')
  await send.click()
  await expect(page.getByRole('article').nth(1)).toContainText('Завтра привезут ёлку и гирлянды')
  expect(portal.world.pulse.posts.find(isIt)!.text).toContain('ёлку</a> и гирлянды')
})

test('a filter applies to all pages, and only after "apply"', async ({
  page,
  signIn,
  portal,
  lists,
}) => {
  await open(page, signIn, '/pulse')
  const filter = page.getByRole('button', { name: 'Фильтр' })
  await filter.click()
  const apply = page.getByRole('button', { name: 'Применить' })
  await expect(apply).toBeDisabled()
  const more = page.getByRole('button', { name: /^Ещё \+/ })
  await expect(more).toHaveText(lists.includes('short') ? 'Ещё +3' : 'Ещё +15')
  const chooseTag = async (name: string) => {
    const tag = page.getByRole('button', { name, exact: true })
    await expect(async () => {
      if (!(await tag.isVisible())) await more.click()
      await expect(tag).toBeVisible({ timeout: 500 })
    }).toPass()
    await tag.click()
  }
  await chooseTag('упаковка')
  await page.getByPlaceholder('Выберите автора').fill('ромаш')
  await expect(page.getByText('Ничего не найдено')).toBeVisible()
  await chooseTag('спасибо')
  await chooseTag('упаковка')
  await apply.click()
  await expect(filter).toHaveAttribute('aria-pressed', 'true')
  await expect(card(page, 'Потерялась кружка')).toHaveCount(0)
  await expect(card(page, 'Сегодня ровно год')).not.toHaveCount(0)

  await filter.click()
  await page.getByRole('button', { name: 'Мои посты' }).click()
  await page.keyboard.press('Escape')
  const sentRequests = () => portal.requests.filter(({ path }) => path === '/api/v1/pulse')
  await expect(async () => {
    await page.getByRole('listitem').last().scrollIntoViewIfNeeded()
    expect(Number(sentRequests().at(-1)!.query.get('page'))).toBeGreaterThan(1)
  }).toPass()
  expect(sentRequests().at(-1)!.query.getAll('tag[]')).toEqual(['2'])
  expect(sentRequests().at(-1)!.query.getAll('author[]')).toEqual([])

  // The user's new post is shown although it hasn't the tag.
  await page.getByRole('button', { name: 'Написать пост' }).click()
  await type(page.getByRole('textbox'), 'Завтра привезут ёлку')
  await page.getByRole('button', { name: 'Отправить' }).click()
  const like = card(page, 'Завтра привезут ёлку').getByRole('button', { name: /^Понравилось/ })
  await like.click()
  await expect(like).toHaveText('1')
})

test('pinning replaces the pinned post; a deletion can be undone, and is reverted if refused', async ({
  page,
  signIn,
  portal,
}) => {
  const own = portal.world.pulse.posts.find(({ text }) => text.includes('Новая витрина'))!
  own.authorId = 1
  await open(page, signIn, '/pulse')
  await expect(page.getByRole('article').first()).toContainText('Закреплённый пост')
  // Shown at once, though the portal is slow.
  const answer = portal.delay('POST /api/v1/pulse/*/pin', 60_000)
  for (const title of ['Смена закончилась', 'Новая витрина']) {
    await openMenu(page, title, 'Закрепить')
    await page.getByRole('button', { name: 'Закрепить', exact: true }).click()
    await expect(card(page, title)).toContainText('Закреплённый пост')
  }
  answer()
  await expect(page.getByRole('article').first()).toContainText('Новая витрина')
  await expect(page.getByText('Закреплённый пост')).toHaveCount(1)
  await expect(card(page, 'Новая витрина')).toHaveCount(1)

  await openMenu(page, 'Новая витрина', 'Удалить')
  await expect(card(page, 'Новая витрина')).toHaveCount(0)
  await page.getByRole('button', { name: 'Отменить' }).click()
  await expect(card(page, 'Новая витрина')).toHaveCount(1)

  portal.fail('POST /api/v1/pulse/*/delete', 403, { message: 'Пост в конкурсе' })
  await openMenu(page, 'Новая витрина', 'Удалить')
  await expect(card(page, 'Новая витрина')).toHaveCount(0)
  await expect(page.getByText('Пост в конкурсе')).toBeVisible()
  await expect(card(page, 'Новая витрина')).toHaveCount(1)
  expect(portal.world.pulse.posts).toContain(own)
})

test('a post that was saved although the app ended isn’t restored as a draft', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/pulse')
  const write = page.getByRole('button', { name: 'Анна, что нового?' })
  await write.click()
  await type(page.getByRole('textbox'), 'Ёлка приехала')
  const sent = () => portal.world.pulse.posts.filter(({ text }) => text.includes('Ёлка приехала'))
  const answer = portal.delay('POST /api/v1/pulse', 60_000)
  await page.getByRole('button', { name: 'Отправить' }).click()
  const wasSent = () =>
    portal.requests.some(({ method, path }) => method === 'POST' && path === '/api/v1/pulse')
  await expect.poll(wasSent).toBe(true)
  await page.goto('/settings')
  answer()
  await expect.poll(sent).toHaveLength(1)
  await page.goto('/pulse')
  await expect(card(page, 'Ёлка приехала')).toBeVisible()
  await write.click()
  await expect(page.getByRole('textbox')).toHaveText('')
})

test('a double tap opens a new post, but none of the tools that are then under the finger', async ({
  page,
  signIn,
  phone,
}) => {
  await open(page, signIn, '/pulse')
  const write = page.getByRole('button', { name: 'Анна, что нового?' })
  // With the code loaded the window opens between the taps.
  await write.click()
  await expect(page.getByRole('textbox')).toBeVisible()
  await phone.pressBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  const { x, y, width, height } = (await write.boundingBox())!
  const tap = await finger(page)
  await tap(x + width / 2, y + height / 2)
  await expect(page.getByRole('textbox')).toBeVisible()
  await tap(x + width / 2, y + height / 2, 0.1)
  await page.waitForTimeout(300)
  await expect(page.getByRole('dialog')).toHaveCount(1)
})

test('a post can be sent although the phone’s database doesn’t answer', async ({
  page,
  signIn,
  phone,
}) => {
  await open(page, signIn, '/pulse')
  const write = page.getByRole('button', { name: 'Анна, что нового?' })
  await write.click()
  await type(page.getByRole('textbox'), 'Ёлка приехала')
  await phone.pressBack()
  // An endless transaction blocks those of the app.
  await page.evaluate(async () => {
    const opening = indexedDB.open('drafts')
    await new Promise((done) => opening.addEventListener('success', done))
    const files = opening.result.transaction('files', 'readwrite').objectStore('files')
    const repeat = () => files.count().addEventListener('success', repeat)
    repeat()
  })
  await write.click()
  await expect(page.getByRole('textbox')).toHaveText('Ёлка приехала')
  await page.getByRole('button', { name: 'Отправить' }).click()
  await expect(card(page, 'Ёлка приехала')).toBeVisible({ timeout: 15_000 })
})

test('an offline like is shown, and reverted if it is refused', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/pulse')
  const like = card(page, 'Смена закончилась').getByRole('button', { name: /^Понравилось/ })
  await expect(like).toHaveAccessibleName(/5$/)
  await setOnline(false)
  await like.click()
  await expect(like).toHaveAccessibleName(/6$/)
  const restore = portal.fail('POST /api/v1/pulse/*/vote', 403, { message: 'Пост в конкурсе' })
  await setOnline(true)
  // The app may end before the user has read the reason.
  await expect(page.getByText('Пост в конкурсе')).toBeVisible()
  await page.reload()
  await expect(page.getByText('Пост в конкурсе')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(like).toHaveAccessibleName(/5$/)
  restore()
  await like.click()
  await expect(like).toHaveAccessibleName(/6$/)
})

test('a deleted post disappears after any action on it', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  const { posts } = portal.world.pulse
  const [liked, reported, likedOffline, own] = posts
  const all = { Первый: liked!, Второй: reported!, Третий: likedOffline!, Четвёртый: own! }
  for (const [words, post] of Object.entries(all)) post.text = `${words} пост`
  const like = (words: string) => card(page, words).getByRole('button', { name: /^Понравилось/ })
  await open(page, signIn, '/pulse')
  await expect(like('Первый пост')).toBeVisible()
  posts.splice(0, 3)

  await like('Первый пост').click()
  await expect(page.getByText('Не найдено')).toBeVisible()
  await expect(card(page, 'Первый пост')).toHaveCount(0)

  await openMenu(page, 'Второй пост', 'Пожаловаться')
  await page.getByText('Это спам').click()
  await page.getByRole('button', { name: 'Отправить' }).click()
  await expect(card(page, 'Второй пост')).toHaveCount(0)

  await setOnline(false)
  await like('Третий пост').click()
  await setOnline(true)
  await expect(card(page, 'Третий пост')).toHaveCount(0)

  // The post's own page says that it doesn't exist.
  await page.goto(`/pulse/${own!.id}`)
  await expect(like('Четвёртый пост')).toBeVisible()
  posts.shift()
  await like('Четвёртый пост').click()
  await expect(card(page, 'Четвёртый пост')).toHaveCount(0)
})

test('a long feed draws only near posts, and "back" restores the position', async ({
  page,
  signIn,
}) => {
  await open(page, signIn, '/pulse')
  const items = page.getByRole('listitem')
  await expect(async () => {
    await items.last().scrollIntoViewIfNeeded()
    expect(await items.count()).toBeGreaterThan(90)
  }).toPass()
  expect(await page.getByRole('article').count()).toBeLessThan(60)

  // Several posts have the same text.
  const far = card(page, 'Вопрос к тем, кто работает с доставкой').last()
  const name = await far.getByRole('button').first().textContent()
  const author = page.getByRole('button').filter({ hasText: name! })
  await author.scrollIntoViewIfNeeded()
  const place = await author.boundingBox()
  // Without `click`, which may scroll.
  await author.dispatchEvent('click')
  await expect(page).toHaveURL(/profile/)
  await page.goBack()
  await expect.poll(async () => (await author.boundingBox())?.y).toBeCloseTo(place!.y, -1)
})

test('a tap on a video that is cut off shows the whole post', async ({ page, portal, signIn }) => {
  const [post] = portal.world.pulse.posts
  post!.text = `<video controls src="/tour.mp4"></video>${'<p>Запись экскурсии</p>'.repeat(20)}`
  await open(page, signIn, '/pulse')
  await card(page, 'Запись экскурсии').locator('video').tap()
  await expect(page.getByRole('button', { name: 'Свернуть' })).toBeVisible()
})
