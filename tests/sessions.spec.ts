import { signIns } from '../portal/people'
import { choose, expect, test } from './journey'

test('one person signs out in the middle of everything; the next one meets nothing of it', async ({
  page,
  signIn,
  portal,
}) => {
  const lesson = portal.world.lessons[0]!
  const comment = page.getByRole('dialog').getByRole('textbox')
  const openComments = async () => {
    await page.goto(`/lesson/${lesson.id}`)
    await page.getByRole('button', { name: 'Комментарии' }).click()
    await expect(comment).toBeEditable()
  }
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  await openComments()
  await comment.fill('Только между нами')
  await page.goto(`/lesson/${lesson.id}`)

  // Its answer is late; the portal hears of it all the same, and from the right person.
  portal.slow('POST /api/v1/lesson/*', 1500)
  await page.getByRole('button', { name: /^Понравилось/ }).click()
  await page.getByRole('button', { name: 'Назад' }).click()
  await choose(page, 'Выйти')
  await expect(page.getByText('Забыли пароль?')).toBeVisible()
  const paths = portal.requests.map(({ path }) => path)
  const vote = paths.indexOf(`/api/v1/lesson/${lesson.id}/vote`)
  expect(vote).toBeGreaterThan(-1)
  expect(paths.indexOf('/api/v1/logout')).toBeGreaterThan(vote)

  await signIn(signIns.employee)
  await expect(page).toHaveURL('/')
  await openComments()
  await expect(comment).toHaveText('')
  await page.goto('/')
  await choose(page, 'Выйти')
  await signIn()
  await expect(page).toHaveURL('/')
  await openComments()
  await expect(comment).toHaveText('Только между нами')
})
