import type { Page } from '@playwright/test'
import { expect, finger, open, test } from './journey'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('a user answers a survey; a failed answer is kept, a skipped question can be answered later', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/quiz')
  await page.getByText('Пять вопросов о смене').click()
  await page.getByRole('link', { name: 'Поехали!' }).click()

  const next = button(page, 'Следующий вопрос')
  await expect(next).toBeDisabled()
  await page.getByText('Нормально, как обычно').click()
  await page.getByPlaceholder('Напишите что-нибудь').fill('Спасибо за чай')
  const restore = portal.fail('POST /api/v1/quiz/*', 502)
  await next.click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  restore()
  await page.reload()
  await expect(page.getByPlaceholder('Напишите что-нибудь')).toHaveValue('Спасибо за чай')
  await next.dblclick()

  // This question is optional.
  await expect(page.getByText('Вопрос 2 из 5')).toBeVisible()
  await next.click()
  await expect(page.getByText('Вопрос 3 из 5')).toBeVisible()
  await expect(next).toBeDisabled()
  await page.getByRole('slider').focus()
  await page.keyboard.press('ArrowRight')
  await next.click()
  await page.getByText('Первая капель').click()
  await next.click()
  await page.getByPlaceholder('Напишите что-нибудь').fill('Свет в подсобке')
  await button(page, 'Завершить опрос').click()
  await expect(page.getByText('Опрос пройден!')).toBeVisible()
  const { answers } = portal.world.quizzes.progress.get('1:215')!
  expect([...answers.values()].map(({ values }) => values)).toEqual([
    ['2'],
    [],
    ['0'],
    ['2'],
    ['Свет в подсобке'],
  ])
  expect(answers.get(0)!.comment).toBe('Спасибо за чай')

  await page.getByRole('link', { name: 'Вернуться к опросам' }).click()
  await expect(page.getByText('Удобно ли в подсобке')).toBeVisible()
  await expect(page.getByText('Пять вопросов о смене')).toBeHidden()
  await page.getByRole('tab', { name: 'Пройденные', exact: true }).click()
  await page.getByText('Пять вопросов о смене').click()
  // The skipped question can still be answered.
  await expect(page.getByRole('link', { name: 'Продолжить' })).toBeVisible()
})

test('a double tap on "next" doesn’t skip the next question, which has the same button', async ({
  page,
  signIn,
  portal,
}) => {
  const survey = portal.world.quizzes.items[0]!
  const optional = survey.questions[1]!
  survey.questions = [optional, optional, optional]
  await open(page, signIn, '/quiz/215')
  await page.getByRole('link', { name: 'Поехали!' }).click()
  const next = button(page, 'Следующий вопрос')
  await expect(next).toBeEnabled()
  const { x, y } = (await next.boundingBox())!
  const tap = await finger(page)
  await tap(x + 40, y + 20)
  await expect(page.getByText('Вопрос 2 из 3')).toBeVisible()
  await expect(next).not.toHaveAttribute('aria-busy')
  await tap(x + 40, y + 20, 0.2)
  await next.click()
  await expect(button(page, 'Завершить опрос')).toBeVisible()
})

test('a user reviews a lesson with a score and questions, also after failures', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/lesson/ldx36')
  const face = button(page, 'Понравилось')
  await expect(face).toBeAttached()
  // Opening the page doesn't start the questions.
  const isStarted = () => portal.requests.some(({ path }) => path.startsWith('/api/v1/quiz/start'))
  expect(isStarted()).toBe(false)
  // Scrolling to the questions starts them. After a failure a button does.
  const reconnect = portal.fail('POST /api/v1/quiz/start/*', 502)
  await face.hover()
  await page.mouse.wheel(0, 100)
  await expect.poll(isStarted).toBe(true)
  reconnect()
  await button(page, 'Ответить на вопросы').click()
  await expect(page.getByText('Примеры из жизни')).toBeVisible()
  const restore = portal.fail('POST /api/v1/quiz/answerMaterialReview//902', 422, {
    message: 'Оценки закрыты до утра',
  })
  await face.click()
  await expect(page.getByText('Оценки закрыты до утра')).toBeVisible()
  await expect(page.getByText('И ещё кое-что')).toBeHidden()
  // The portal also refuses a score given offline.
  await setOnline(false)
  await face.click()
  await expect(face).toBeHidden()
  await setOnline(true)
  await page.getByRole('button', { name: 'Ok' }).click()
  restore()
  // If only the answer is lost, one tap is enough.
  portal.loseAnswer('POST /api/v1/quiz/answerMaterialReview//902', { times: 1 })
  await face.click()
  await expect(page.getByText('И ещё кое-что')).toBeVisible()
  expect(portal.world.quizzes.progress.get('1:902')!.score).toBe(4)

  await page.getByText('Примеры из жизни').click()
  await button(page, 'Следующий вопрос').click()
  await button(page, 'Завершить опрос').click()
  await expect(page.getByText('Спасибо за отзыв!')).toBeVisible()
  await expect(button(page, 'Завершить опрос')).toBeHidden()

  // A lesson's own question has to be answered before the review.
  await page.goto('/lesson/lbx2s')
  await expect(page.getByText('Оценить можно будет, когда')).toBeVisible()
  await page.getByText('С вопроса, для какого дома вещь').click()
  await button(page, 'Ответить').click()
  await expect(face).toBeVisible()
})
