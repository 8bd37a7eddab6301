import type { Page } from '@playwright/test'
import { themes } from '../portal/brainbattle-questions'
import type { Portal } from '../portal'
import { expect, open, test } from './journey'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const answers = (page: Page) => page.locator('.answer-view').getByRole('listitem')

/** Taps the right or a wrong answer. */
async function answer(page: Page, isRight = true) {
  await expect(page.getByRole('timer')).toBeVisible()
  const question = await page.locator('.question').innerText()
  const [, right, wrong] = themes
    .flatMap(({ questions }) => questions)
    .find(([text]) => text === question.trim())!
  await answers(page)
    .getByRole('button', { name: isRight ? right : wrong, exact: true })
    .click()
}

const countRequests = (portal: Portal, path: RegExp) =>
  portal.requests.filter((request) => path.test(request.path)).length

test('a game with the bot, from the search to the rematch', async ({ page, signIn, portal }) => {
  await open(page, signIn, '/brainbattle')
  await expect(page.getByText('Сегодня доступно 5 игр, из них 3 за баллы')).toBeVisible()
  const field = page.getByPlaceholder('Найти соперника')
  await field.fill('ыыы')
  await expect(page.getByText('Соперники не найдены')).toBeVisible()
  await field.fill('Сафин')
  await expect(page.getByRole('listitem')).toHaveCount(2)
  // The portal receives the requests, only its answers are lost.
  portal.loseAnswer('GET /api/v1/brainbattle/invite/*', { times: 1 })
  portal.loseAnswer('POST /api/v1/brainbattle/session/*/themes', { times: 1 })
  await button(page, 'Вызвать: Quorvane').dblclick()
  await expect(page.getByText('Тема не выбрана')).toBeVisible()
  expect(countRequests(portal, /invite/)).toBe(1)

  await button(page, 'Играть').click()
  await page.locator('.theme-view li').first().click()
  // The theme is saved, but the question fails to load.
  const restore = portal.fail('GET /api/v1/brainbattle/session/*/question', 502)
  await button(page, 'Играть').click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  restore()
  await button(page, 'Играть').click()

  for (let round = 1; round <= 3; round += 1) {
    for (let question = 1; question <= 3; question += 1) {
      await expect(page.getByText(new RegExp(`^${round}\\. `))).toBeVisible()
      await answer(page, round < 3)
      await button(page, 'Далее').click()
    }
    // The bot has chosen the second theme, the user chooses the third.
    if (round === 1) await button(page, 'Играть').click()
    if (round === 2) {
      await page.locator('.theme-view li').last().click()
      await button(page, 'Играть').click()
    }
  }
  const result = page.getByRole('dialog')
  await expect(result.getByText(/^6:\d$/)).toBeVisible()

  portal.world.brainbattle.gamesADay = 1
  await result.getByRole('button', { name: 'Закрыть' }).first().click()
  await page.getByRole('button', { name: 'вопрос 3' }).last().click()
  await expect(result.getByText('3 раунд / 3 вопрос')).toBeVisible()
  await expect(result.getByText('Ответ соперника')).toBeVisible()
  await page.keyboard.press('Escape')

  await button(page, 'Список игр').click()
  await expect(page.getByText('Новых игр на сегодня больше нет')).toBeVisible()
  const finished = page.getByRole('button', { name: /^(Победа|Поражение|Ничья)/ }).first()
  await finished.click()
  await expect(button(page, 'Реванш')).toBeDisabled()
  await result.getByRole('button', { name: 'Закрыть' }).first().click()
  await button(page, 'Список игр').click()
  portal.world.brainbattle.gamesADay = 5
  await finished.click()
  await expect(button(page, 'Реванш')).toBeEnabled()
  await button(page, 'Реванш').click()
  await expect(page.getByText('Тема не выбрана')).toBeVisible()
  await expect(result).toBeHidden()
})

test('a game goes on after a timeout, a failed answer and a question that fails to load', async ({
  page,
  signIn,
  portal,
}) => {
  portal.world.brainbattle.timer = 2
  await open(page, signIn, '/brainbattle')
  await button(page, 'Ваш ход: Тимур Сафин').click()
  const questions = 'GET /api/v1/brainbattle/session/*/question'
  const restore = portal.fail(questions, 502)
  await button(page, 'Играть').click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  await expect(page.getByText('Скрыто')).toBeVisible()
  restore()

  await button(page, 'Играть').click()
  await expect(page.getByRole('timer')).toBeVisible()
  await expect(page.getByText('Правильный ответ:')).toBeAttached()
  await expect(page.getByText('время вышло')).toBeAttached()
  portal.world.brainbattle.timer = 20
  await button(page, 'Далее').click()

  const accept = portal.fail('POST /api/v1/brainbattle/session/*/question', 502)
  await answer(page)
  await expect(page.getByText('Что-то пошло не так').last()).toBeVisible()
  await expect(button(page, 'Далее')).toBeHidden()
  accept()
  await answer(page)
  await expect(page.getByText('Ваш ответ, верно:')).toBeAttached()

  // While the next question is loading, the answered one stays and ignores taps.
  const { requests } = portal
  const before = requests.length
  const speedUp = portal.delay(questions, 1000)
  await button(page, 'Далее').click()
  await answers(page).first().click({ force: true })
  await expect(page.getByText('Ваш ответ, верно:')).toBeAttached()
  speedUp()
  await expect(page.getByRole('timer')).toBeVisible()
  expect(requests.slice(before).map(({ method }) => method)).not.toContain('POST')

  // A game can be continued from the list.
  await button(page, 'Список игр').click()
  await button(page, 'Ваш ход: Тимур Сафин').click()
  await button(page, 'Играть').click()
  await answer(page, false)
  await expect(page.getByText('Ваш ответ, неверно:')).toBeAttached()
})

test('the board refreshes when the game ends; a push notification opens another game', async ({
  page,
  phone,
  signIn,
  portal,
}) => {
  await page.clock.install()
  await open(page, signIn, '/brainbattle')
  await button(page, 'Играет: Максим Ильин').click()
  await expect(page.getByText('Играет')).toBeVisible()
  const [game] = portal.world.brainbattle.games.filter(({ players }) =>
    players.includes(portal.world.people.find(({ login }) => login === 'ilyin')!.id),
  )
  const other = portal.world.brainbattle.games[0]!
  game!.rounds = structuredClone(other.rounds)
  game!.awarded = [0, 0]
  await page.clock.runFor(31_000)
  await expect(button(page, 'Реванш')).toBeVisible()

  await phone.tapPush({ event: 'brainbattle/remind', data: '{"sessionId":307}' })
  await expect(page.getByText('Тимур Сафин')).toBeVisible()
  await expect(button(page, 'Реванш')).toBeHidden()
  await phone.pressBack()
  await expect(page.getByText('Текущие игры')).toBeVisible()
})
