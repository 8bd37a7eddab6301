import type { Page } from '@playwright/test'
import { signIns } from '../portal/people'
import { expect, readTo, test, type } from './journey'

const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })
const field = (page: Page) => page.getByRole('dialog').getByRole('textbox')

test('a congratulation is written from the list, refused, sent, and shown on the person’s page', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page.getByRole('heading', { name: 'Родились сегодня' })).toBeVisible()
  await page.getByRole('button', { name: 'Все дни рождения' }).click()
  await expect(page).toHaveURL('/birthday/today')

  const marina = await readTo(page.getByRole('article'), 'Марина Белкина')
  await expect(marina).toContainText('6 поздравлений')
  await marina.getByRole('button', { name: 'Поздравить' }).click()
  await expect(field(page)).toBeVisible()
  await phone.pressBack()
  await expect(field(page)).toBeHidden()
  await marina.getByRole('button', { name: 'Поздравить' }).click()
  await field(page).click()
  await type(field(page), 'С днём рождения!')
  await page.keyboard.press('Enter')
  await type(field(page), 'Пусть всё получится')

  // A restart, a look at the profile, closing the window and a refusal keep the text.
  await page.reload()
  await marina.getByRole('button', { name: 'Поздравить' }).click()
  await page.getByRole('dialog').getByRole('link', { name: 'Марина Белкина' }).click()
  await expect(page).toHaveURL('/profile/user/3')
  await page.goBack()
  await marina.getByRole('button', { name: 'Поздравить' }).click()
  await expect(field(page)).toContainText('Пусть всё получится')
  await phone.pressBack()
  await page.getByRole('button', { name: 'Отмена' }).click()
  const restore = portal.fail('POST /api/v1/birthday/*', 403, { message: 'Портал занят' })
  await page.getByRole('button', { name: 'Отправить' }).click()
  await expect(page.getByText('Портал занят')).toBeVisible()
  restore()
  await page.getByRole('button', { name: 'Отправить' }).click()
  await expect(page.getByText('Поздравление отправлено!')).toBeVisible()
  await page.getByRole('button', { name: 'Закрыть' }).click()

  await expect(marina).toContainText('7 поздравлений')
  await expect(marina.getByRole('button', { name: 'Поздравить' })).toBeHidden()

  await marina.getByRole('link', { name: 'Марина Белкина' }).click()
  const own = await readTo(page.getByRole('article'), 'Пусть всё получится')
  await expect(own).toContainText('Анна Соколова')
  const lines = await own.getByText('С днём рождения!').innerText()
  expect(lines.split('\n')).toEqual(['С днём рождения!', 'Пусть всё получится'])
  const like = own.getByRole('button', { name: /^Понравилось/ })
  // A double tap counts as one.
  await like.dblclick()
  await expect(like).toHaveText('1')
  await expect.poll(() => portal.world.birthdays.congratulations[0]!.likes.size).toBe(1)

  // Last year's congratulations are under a heading.
  const lastYear = new Date().getFullYear() - 1
  await readTo(page.getByRole('article'), ` ${lastYear} в `)
  await expect(page.getByRole('heading', { name: `${lastYear} год` })).toBeVisible()
})

test('birthdays are listed by day; the own one and coming ones can’t be congratulated', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/birthday')
  await signIn(signIns.birthday)
  await page.getByRole('button', { name: 'К поздравлениям' }).click()
  await expect(page.getByText(/ 1992$/)).toBeVisible()
  await expect(page.getByRole('button', { name: 'Поздравить' })).toHaveCount(0)

  await page.goto('/birthday')
  const own = card(page, 'Марина Белкина')
  await expect(own.getByRole('link', { name: 'Мои поздравления' })).toBeVisible()
  await expect(own.getByRole('button', { name: 'Поздравить' })).toBeHidden()

  await page.getByRole('tab', { name: 'Скоро' }).click()
  await expect(page).toHaveURL('/birthday/coming')
  await expect(card(page, 'Дарья Климова')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Поздравить' })).toHaveCount(0)

  // In that night clocks in Moscow were put forward at midnight.
  portal.world.people[1]!.birthday = '1982-04-01'
  await page.goto(`/birthday/user/${portal.world.people[1]!.id}`)
  await expect(page.getByText('1 апреля 1982', { exact: true })).toBeVisible()
})
