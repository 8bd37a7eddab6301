import type { Page } from '@playwright/test'
import { answered, expect, open, test } from './journey'

const stars = (page: Page) => page.getByRole('article')
const give = (page: Page) => page.getByRole('button', { name: 'Наградить', exact: true })
const dialog = (page: Page) => page.getByRole('dialog')

test('an award is given, edited and deleted', async ({ page, signIn, portal, phone }) => {
  await open(page, signIn, '/stars')
  await page.getByRole('button', { name: 'Найти и наградить' }).click()
  await page.getByPlaceholder('Найти и наградить').fill('крыл')
  await dialog(page).getByRole('link', { name: 'Светлана Крылова' }).click()
  await expect(page).toHaveURL('/stars/user/12')

  await give(page).click()
  await dialog(page).getByText('Плечо коллеги').click()
  await expect(dialog(page).getByText('Осталось 5 наград')).toBeVisible()
  const comment = dialog(page).getByLabel('За что?')
  await comment.fill('За кассу & сейф, которые сошлись')
  // With the keyboard open, the field and its button fit on a small phone.
  await phone.keyboard(450)
  await expect(comment).toBeInViewport({ ratio: 0.9 })
  await expect(dialog(page).getByRole('button', { name: 'Наградить' })).toBeInViewport({ ratio: 1 })
  await phone.keyboard(0)
  // The draft survives closing the window and a refusal.
  await page.keyboard.press('Escape')
  await expect(dialog(page)).toBeHidden()
  await give(page).click()
  const restore = portal.fail('POST /api/v1/stars/reward', 403, { message: 'Портал занят' })
  await dialog(page).getByRole('button', { name: 'Наградить' }).click()
  await expect(page.getByText('Портал занят')).toBeVisible()
  await expect(comment).toHaveValue('За кассу & сейф, которые сошлись')
  restore()
  // The window can't be closed during the request.
  const answer = portal.delay('POST /api/v1/stars/reward', 20_000)
  // The answer is lost: the app checks, and doesn't send a second award.
  portal.loseAnswer('POST /api/v1/stars/reward')
  await dialog(page).getByRole('button', { name: 'Наградить' }).click()
  await phone.pressBack()
  answer()
  await expect(page.getByText('Награда отправлена')).toBeVisible()
  await expect(dialog(page)).toBeHidden()

  await expect(stars(page).filter({ hasText: 'которые сошлись' })).toHaveCount(1)
  const award = stars(page).first()
  await expect(award).toContainText('За кассу & сейф, которые сошлись')
  await expect(award.getByAltText('Плечо коллеги')).toBeVisible()

  await award.getByText('За кассу & сейф, которые сошлись').click()
  await expect(comment).toHaveValue('За кассу & сейф, которые сошлись')
  await comment.fill('За кассу!')
  await dialog(page).getByText('Светлая идея').click()
  await dialog(page).getByRole('button', { name: 'Изменить награду' }).click()
  await expect(page.getByText('Награда изменена')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(award.getByAltText('Светлая идея')).toBeVisible()
  await expect(award).toContainText('За кассу!')

  await award.getByRole('button').click()
  await dialog(page).getByRole('button', { name: 'Убрать награду' }).click()
  await page.getByRole('button', { name: 'Убрать', exact: true }).click()
  await page.getByRole('button', { name: 'Понятно' }).click()
  await expect(page.getByText('За кассу!')).toBeHidden()
})

test('limits apply to kinds of awards and to colleagues', async ({ page, signIn, portal }) => {
  const { awards } = portal.world.stars
  const common = { nomination: 'default', authorId: 1, text: 'Спасибо!', date: new Date() }
  awards.push({ ...common, id: 901, personId: 12, kind: 'hero' })
  for (const id of [902, 903, 904]) awards.push({ ...common, id, personId: 13, kind: 'thanks' })

  await open(page, signIn, '/stars/user/12')
  await give(page).click()
  await dialog(page).getByLabel('За что?').fill('За всё')
  await dialog(page).getByText('Звезда месяца').click()
  await expect(page.getByText('Таких наград у вас больше нет')).toBeVisible()
  await expect(dialog(page).getByRole('button', { name: 'Наградить' })).toBeDisabled()
  // A swiped award is chosen while it still moves: a quick tap on the button sends that one.
  const swiped = await dialog(page)
    .getByRole('radiogroup')
    .evaluate(async (kinds) => {
      const nextFrame = () => new Promise(requestAnimationFrame)
      kinds.dispatchEvent(new Event('touchstart'))
      kinds.scrollLeft = 0
      await nextFrame()
      await nextFrame()
      return kinds.querySelector('label:has(:checked)')?.textContent
    })
  expect(swiped).toContain('Спасибо')

  await page.goto('/stars/user/13')
  const limit = page.getByText('Вы уже вручили этому коллеге')
  await expect(limit).toBeVisible()
  await expect(limit).toBeHidden()
  await give(page).click()
  await expect(limit).toBeVisible()
  await expect(dialog(page)).toBeHidden()
})

test('each nomination shows its own awards, also with late answers', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await open(page, signIn, '/stars')
  // The user comes first in the rating.
  const me = page.locator('.qv-paged-list').getByRole('article').first()
  await expect(me).toContainText('Анна Соколова')
  const restore = portal.delay('GET /api/v1/stars/rating', 60_000)
  await page.getByRole('tab', { name: 'Осенний рывок' }).click()
  await expect(page.getByRole('heading', { name: 'Топ-5' })).toBeVisible()
  await page.getByRole('tab', { name: 'Сердце сервиса' }).click()
  restore()
  await expect(page.getByRole('heading', { name: 'Промежуточные итоги' })).toBeVisible()
  await expect(page.getByText(/^Номинация проходит с /)).toBeVisible()
  await expect(page.getByText('Другие награды пока скрыты').first()).toBeVisible()
  const received = portal.world.stars.awards.filter(
    ({ nomination, personId }) => nomination === 'service' && personId === 1,
  )
  await expect(me.getByRole('img')).toHaveCount(received.length)

  // A rating that fails to load leaves the leaders and the way to the others.
  const load = portal.fail('GET /api/v1/stars/rating', 500)
  await page.getByRole('tab', { name: 'Осенний рывок' }).click()
  await expect(page.getByRole('button', { name: 'Обновить' })).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Топ-5' })).toBeVisible()
  load()
  await page.getByRole('tab', { name: 'Сердце сервиса' }).click()
  await expect(me).toContainText('Анна Соколова')

  // A draft stays in its nomination, also after a restart.
  await page.goto('/stars/user/12')
  await give(page).click()
  await dialog(page).getByLabel('За что?').fill('За терпение')
  await dialog(page).getByRole('button', { name: 'Наградить' }).click()
  await expect(page.getByText('Награда отправлена')).toBeVisible()
  expect(portal.world.stars.awards.at(-1)).toMatchObject({ nomination: 'service', personId: 12 })

  // The nomination ends before the next start.
  const { nominations } = portal.world.stars
  nominations.find(({ title }) => title === 'Сердце сервиса')!.finish = new Date()
  await page.goto('/stars/user/12')
  await expect(page.getByText('За терпение')).toBeVisible()
  await expect(give(page)).toBeHidden()

  await phone.tapPush({
    event: 'stars/starHistory',
    data: JSON.stringify({ userId: 11, starNomination: { type: 'default' } }),
  })
  await expect(page).toHaveURL('/stars/user/11')
  await expect(page.getByText('Тимур, спасибо за утро без паники!')).toBeVisible()
  // The portal hides awards before the next start.
  nominations.find(({ title }) => title === 'Каждый день')!.isVisibleReward = false
  await page.reload()
  await expect(page.getByText('Другие награды пока скрыты')).toBeVisible()
  // If the nominations fail to load, the stored ones are used.
  portal.fail('GET /api/v1/stars/nominationList', 500)
  await page.reload()
  await expect(page.getByText('Другие награды пока скрыты')).toBeVisible()
})

test('in a month without leaders the list is shown at once on return', async ({
  page,
  signIn,
  portal,
}) => {
  portal.world.stars.awards = []
  await open(page, signIn, '/stars')
  const people = page.locator('.qv-paged-list').getByRole('article')
  await people.nth(1).getByRole('link').first().click()
  await expect(page).toHaveURL(/stars\/user/)
  const winners = portal.delay('GET /api/v1/stars/winners', 60_000)
  await page.goBack()
  await winners.received
  await expect(people.nth(1)).toBeVisible({ timeout: 1000 })
})

test('if a month’s results fail to load, the previous month stays', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/stars')
  await page.getByRole('button', { name: 'Посмотреть весь рейтинг' }).click()
  await expect(page).toHaveURL('/stars/results')
  const first = stars(page).first()
  await expect(first).toBeVisible()
  const before = await first.innerText()

  const month = page.getByRole('dialog').getByRole('button')
  const restore = portal.fail('GET /api/v1/stars/winners', 502)
  await page.getByRole('button', { name: 'Итоги' }).click()
  const refused = answered(page, /stars\/winners/)
  await month.filter({ hasText: /./ }).nth(1).click()
  await refused
  await expect.poll(() => first.innerText()).toBe(before)
  restore()

  await page.getByRole('button', { name: 'Итоги' }).click()
  await month.filter({ hasText: /./ }).nth(1).click()
  await expect.poll(() => first.innerText()).not.toBe(before)
  const request = portal.requests.filter(({ path }) => path === '/api/v1/stars/winners').at(-1)!
  expect([...request.query.keys()]).toEqual(['page', 'periodId', 'show_all', 'type'])
})
