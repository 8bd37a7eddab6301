import type { Page } from '@playwright/test'
import type { Portal } from '../portal'
import { expect, open, test, type } from './journey'

/** Keeps few enough communities for the first page in any order. */
function leave({ world }: Portal, ...titles: string[]) {
  const { communities } = world
  communities.posts = communities.posts.filter(({ title }) => titles.includes(title))
}

const heading = (page: Page, name: string) => page.getByRole('heading', { level: 1, name })

test('members can write posts; leaving asks; a leader can’t leave; each community has its own posts', async ({
  page,
  signIn,
  portal,
}) => {
  leave(portal, 'Витрина за один вечер', 'Маршрут на февраль: мост, парк, пекарня')
  await open(page, signIn, '/community/3')
  const write = page.getByRole('button', { name: 'Написать пост' })
  await expect(page.getByRole('link', { name: 'Витрина за один вечер', exact: true })).toBeVisible()
  await expect(write).toBeHidden()
  await page.getByRole('button', { name: 'Вступить' }).click()
  await expect(page.getByText('Вы вступили в сообщество')).toBeVisible()
  await expect(write).toBeVisible()
  await expect(page.getByRole('button', { name: 'Участники: 9' })).toBeVisible()

  portal.fail('POST /api/v1/community/*/leave', 403, { message: 'Сначала сдайте лампу' })
  await page.getByRole('button', { name: 'Вы участник' }).click()
  await expect(page.getByText('Выйти из сообщества Витрины и свет?')).toBeVisible()
  await page.getByRole('button', { name: 'Выйти' }).click()
  await expect(page.getByText('Сначала сдайте лампу')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Вы участник' })).toBeVisible()

  await page.getByRole('button', { name: 'Назад', exact: true }).click()
  // The whole card is a link.
  await page.getByRole('article').filter({ hasText: 'Бегаем вместе' }).click()
  await expect(heading(page, 'Бегаем вместе')).toBeVisible()
  await expect(page.getByRole('link', { name: /Маршрут на февраль/ }).first()).toBeVisible()
  await expect(page.getByRole('link', { name: /Витрина за один вечер/ })).toHaveCount(0)
  await page.getByRole('button', { name: 'Вы лидер' }).click()
  await page.getByRole('button', { name: 'Понятно' }).click()
  expect(portal.requests.filter(({ path }) => path.endsWith('/leave'))).toHaveLength(1)
})

test('a new post: leaving asks, a refused one stays, the saved one leads back to its community', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  leave(portal, 'Пять книг, которые не стыдно бросить')
  await open(page, signIn, '/community/1')
  await page.getByRole('button', { name: 'Написать пост' }).click()
  const send = page.getByRole('button', { name: 'Отправить' })
  await page.getByLabel('Заголовок').fill('Обмен книгами')
  const text = page.getByRole('textbox', { name: 'Напишите что-нибудь' })
  await text.click()
  await expect(send).toBeDisabled()
  await type(text, 'Приносите по одной.')

  await phone.pressBack()
  await page.getByRole('button', { name: 'Отмена' }).click()
  await expect(page).toHaveURL('/community/1/new')

  const restore = portal.fail('POST /api/v1/community/*/recordContentCreate', 403, {
    message: 'Только с фото',
  })
  await send.click()
  await expect(page.getByText('Только с фото')).toBeVisible()
  restore()
  // The post is saved, but the answer is lost.
  portal.loseAnswer('POST /api/v1/community/*/recordContentCreate')
  await send.click()
  await expect(heading(page, 'Обмен книгами')).toBeVisible()
  const posts = portal.world.communities.posts.filter(({ title }) => title === 'Обмен книгами')
  expect(posts).toMatchObject([{ communityId: 1, text: '<p>Приносите по одной.</p>' }])
  await phone.pressBack()
  await expect(page).toHaveURL('/community/1')
  await expect(page.getByRole('link', { name: 'Обмен книгами' })).toBeVisible()
})

test('a post is deleted after the time to undo, on any page', async ({ page, signIn, portal }) => {
  leave(portal, 'Пять книг, которые не стыдно бросить')
  await open(page, signIn, '/community/1')
  const post = page.getByRole('link', { name: 'Пять книг, которые не стыдно бросить', exact: true })
  await post.click()
  async function remove() {
    await page.getByRole('button', { name: 'Действия с постом' }).click()
    await page.getByRole('button', { name: 'Удалить' }).click()
    await page.getByRole('button', { name: 'Удалить' }).click()
  }
  await remove()
  await page.getByRole('button', { name: 'Отменить' }).click()
  await expect(heading(page, 'Пять книг')).toBeVisible()

  const sent = page.waitForRequest(/\/delete$/).then(() => Date.now())
  const start = Date.now()
  await remove()
  await page.getByRole('button', { name: 'Назад', exact: true }).click()
  await expect(post).toHaveCount(0)
  // Not when the page is left, but after the time to undo.
  expect((await sent) - start).toBeGreaterThan(3000)
  await expect(page).toHaveURL('/community/1')
  await expect(page.getByText('Постов пока нет')).toBeVisible()
})

test('a deleted community disappears from the list', async ({ page, signIn, portal }) => {
  await open(page, signIn, '/community')
  const running = page.getByRole('link', { name: 'Бегаем вместе' })
  const post = page.getByRole('link', { name: /Маршрут на февраль/ }).first()
  await running.click()
  await expect(post).toBeVisible()
  await page.goBack()
  // Its loaded posts disappear, too.
  portal.fail('GET /api/v1/community/2', 404)
  await running.click()
  await expect(page.getByText('Ошибка 404')).toBeVisible()
  await expect(post).toHaveCount(0)
  await page.goBack()
  await expect(page.getByRole('link', { name: 'Книжный клуб' })).toBeVisible()
  await expect(running).toHaveCount(0)
})

test('closed communities don’t open by an address, link or push notification', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  portal.world.settings.closedModules = ['community']
  await open(page, signIn, '/community')
  const reason = page.getByText('Чтобы получить доступ к разделу')
  for (const path of ['', '/2', '/2/new', '/2/record/8', '/2/record/8/edit']) {
    await page.goto(`/community${path}`)
    await expect(reason).toBeVisible()
  }
  const entity = { type: 'community/community', id: 2, recordId: 8 }
  const ways = [
    () => phone.openLink('com.quorvane.veltrano:///community/2'),
    () => phone.tapPush({ event: 'comment/post', data: JSON.stringify({ entity, commentId: 12 }) }),
  ]
  for (const come of ways) {
    await page.goto('/settings')
    await expect(heading(page, 'Настройки')).toBeVisible()
    await come()
    await expect(reason).toBeVisible()
    await expect(page.getByRole('dialog')).toHaveCount(0)
  }
})
