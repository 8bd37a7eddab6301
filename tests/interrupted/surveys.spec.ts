import type { Page } from '@playwright/test'
import { press } from '../journey'
import type { Bridge } from '../phone'
import { interrupted } from './table'

/** Opens a survey by its tile on home. */
const opens = (name: string | RegExp) => (page: Page) => press(page, name)

/** The invitation appears only at the next visit after home has loaded the survey, which may take a while. */
async function openHappiness(page: Page) {
  const invitation = /^(Продолжить|Пройти опрос)$/
  for (const timeout of [3000, 10_000]) {
    const isThere = page.getByRole('button', { name: invitation }).waitFor({ timeout })
    if (await isThere.then(() => true).catch(() => false)) break
    await page.goto('/')
  }
  await press(page, invitation)
}

/** Opens the survey, unless it was begun before and opens by itself. */
async function askForRating(page: Page) {
  const isBack = page.getByRole('slider').waitFor({ timeout: 2000 })
  if (await isBack.then(() => true).catch(() => false)) return
  const data = JSON.stringify({ npsUrl: 'https://school.bereg.ru/nps/7', taskId: 5 })
  const tap = { notification: { data: { event: 'nps/openTask', data } } }
  await page.evaluate((tap) => {
    const { phoneBridge } = window as unknown as { phoneBridge: Bridge }
    phoneBridge.raise('PushNotifications', 'pushNotificationActionPerformed', tap)
  }, tap)
}

interrupted({
  'an open answer about a colleague': {
    address: '/feedback360/evaluating/14/assessment/229/rate',
    prepare({ feedback360 }) {
      const colleague = feedback360.campaigns[0]!.participants.find(({ userId }) => userId === 14)!
      const answers = [11, 12, 13, 14, 15, 16].map(
        (id) => [id, { value: 3, dontKnow: false }] as const,
      )
      colleague.evaluations.set(1, {
        isStarted: true,
        isSubmitted: false,
        isRefused: false,
        answers: new Map(answers),
      })
    },
    asks: true,
    write: (page, words) => page.getByRole('textbox').fill(words),
    send: 'Завершить',
    call: 'POST /api/v1/assessment360/*',
    savedData: ({ feedback360 }) => feedback360,
  },
  'the list of evaluators': {
    address: '/feedback360/assessment/324/evaluators',
    asks: true,
    write: (page) => press(page, 'Убрать из списка: Марина Белкина'),
    send: ['Подтвердить список', 'Подтвердить'],
    call: 'POST /api/v1/assessment/*',
    savedData: ({ feedback360 }) => feedback360.campaigns[1]!.participants[0]!.evaluators,
    choice: '[14,16]',
    successText: 'Оценивающие подтверждены!',
  },
  'the last answer of the happiness index': {
    address: '/',
    prepare: ({ indexHappiness }) =>
      indexHappiness.given.set('1:internal', { 7: 3, 8: [12], 9: [21] }),
    open: openHappiness,
    write: (page, words) => page.getByRole('dialog').getByRole('textbox').fill(words),
    send: 'Далее',
    call: 'POST /api/v1/index/happiness/*',
    savedData: ({ indexHappiness }) => indexHappiness,
  },
  'a rating that a notification asks for': {
    address: '/task/5',
    prepare: ({ nps }) => nps.surveys[0]!.questions.splice(1),
    open: askForRating,
    async write(page, words) {
      await page.getByRole('slider').press('ArrowRight')
      await page.getByRole('dialog').getByRole('textbox').fill(words)
    },
    send: 'Ответить',
    call: 'POST /nps/7',
    savedData: ({ nps }) => nps,
    successText: 'Спасибо за отзыв!',
    except: {
      'the language is changed':
        'tapped without a network it can’t open; it is back with the next start',
    },
  },
  'a poll': {
    address: '/',
    open: opens(/Голосования$/),
    write: (page) => page.getByText('Чёрный с чабрецом').click(),
    send: 'Ответить',
    call: 'POST /api/v1/poll/*',
    savedData: ({ polls }) => polls.given,
    choice: '["1:31",[1]]',
    isQueued: true,
    successText: '58%',
  },
  'the question of the day': {
    address: '/',
    open: opens(/Вопрос дня$/),
    async write(page) {
      await page.getByText('Хлопок крупной вязки').click()
      await page.getByText('Мериносовую шерсть').click()
    },
    send: 'Ответить',
    call: 'POST /api/v1/dayquestion/answer',
    savedData: ({ dayQuestion }) => dayQuestion.given,
    choice: '[1,true]',
    isQueued: true,
  },
  'the question after a lesson': {
    address: '/lesson/lbx2s',
    write: (page) => page.getByText('С вопроса, для какого дома вещь').click(),
    send: 'Ответить',
    call: 'POST /api/v1/lesson/*/verification',
    savedData: ({ lessons }) => lessons[0]!.passed,
    choice: '[1]',
    isQueued: true,
    successText: 'Правильный ответ!',
  },
})
