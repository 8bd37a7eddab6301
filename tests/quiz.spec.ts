import type { Page } from '@playwright/test'
import { expect, open, test } from './journey'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('a survey, question by question: a refused answer is kept, in the end it stands among the passed', async ({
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

  // Nobody has to answer this one.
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
  // A question was skipped: there is a way back to it.
  await expect(page.getByRole('link', { name: 'Продолжить' })).toBeVisible()
})

test('a lesson is reviewed: a refused face may be given again, then its questions follow', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/lesson/ldx36')
  const face = button(page, 'Понравилось')
  await expect(face).toBeAttached()
  // A link alone begins nothing.
  const begun = () => portal.requests.some(({ path }) => path.startsWith('/api/v1/quiz/start'))
  expect(begun()).toBe(false)
  // Whoever comes to the questions begins them; what gets lost is begun by their button.
  const reconnect = portal.fail('POST /api/v1/quiz/start/*', 502)
  await face.hover()
  await page.mouse.wheel(0, 100)
  await expect.poll(begun).toBe(true)
  reconnect()
  await button(page, 'Ответить на вопросы').click()
  await expect(page.getByText('Примеры из жизни')).toBeVisible()
  const restore = portal.fail('POST /api/v1/quiz/answerMaterialReview//902', 422, {
    message: 'Оценки закрыты до утра',
  })
  await face.click()
  await expect(page.getByText('Оценки закрыты до утра')).toBeVisible()
  await expect(page.getByText('И ещё кое-что')).toBeHidden()
  // Also one that was given without a network.
  await setOnline(false)
  await face.click()
  await expect(face).toBeHidden()
  await setOnline(true)
  await page.getByRole('button', { name: 'Ok' }).click()
  restore()
  // Nor does it take two taps when only the answer gets lost.
  portal.loseAnswer('POST /api/v1/quiz/answerMaterialReview//902', { times: 1 })
  await face.click()
  await expect(page.getByText('И ещё кое-что')).toBeVisible()
  expect(portal.world.quizzes.progress.get('1:902')!.score).toBe(4)

  await page.getByText('Примеры из жизни').click()
  await button(page, 'Следующий вопрос').click()
  await button(page, 'Завершить опрос').click()
  await expect(page.getByText('Спасибо за отзыв!')).toBeVisible()
  await expect(button(page, 'Завершить опрос')).toBeHidden()

  // Where the lesson asks something itself, that comes first.
  await page.goto('/lesson/lbx2s')
  await expect(page.getByText('Оценить можно будет, когда')).toBeVisible()
  await page.getByText('С вопроса, для какого дома вещь').click()
  await button(page, 'Ответить').click()
  await expect(face).toBeVisible()
})
