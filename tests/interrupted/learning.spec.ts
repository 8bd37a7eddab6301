import { textile } from '../../portal/test-questions'
import { press } from '../journey'
import { attach, interrupted, inWindow } from './table'

interrupted({
  'a task answer': {
    address: '/task/3',
    open: (page) => press(page, 'Взяться за задание'),
    write: inWindow,
    attachments: { 'POST /api/v1/task/uploadFile': attach(/^Файл/) },
    send: 'Отправить',
    call: 'POST /api/v1/task/3',
    savedData: ({ quests }) => quests,
    successText: 'Задание отправлено на проверку',
  },
  'a mentor’s comment on a task': {
    address: '/quest/mentor/181/student/12',
    async open(page) {
      await press(page, 'Проверить')
      await press(page, 'Оценить')
      await press(page, 'На доработку')
      await press(page, 'Да, конечно!')
    },
    write: inWindow,
    attachments: { 'POST /api/v1/task/uploadFile': attach(/^Файл/) },
    send: 'Отправить',
    call: 'POST /api/v1/quest/mentor/*',
    savedData: ({ quests }) => quests,
  },
  'an answer in a survey': {
    address: '/quiz/215',
    open: (page) => page.getByRole('link', { name: /^(Поехали|Продолжить)/ }).click(),
    async write(page, words) {
      await page.getByText('Нормально, как обычно').click()
      await page.getByPlaceholder('Напишите что-нибудь').fill(words)
    },
    send: 'Следующий вопрос',
    call: 'POST /api/v1/quiz/*',
    savedData: ({ quizzes }) => quizzes,
  },
  'an open question of a test': {
    address: '/test/51',
    prepare: ({ tests }) => {
      tests.items.find(({ id }) => String(id) === '51')!.questions = textile.slice(-1)
    },
    open: (page) => press(page, /^(Начать|Продолжить) тест/),
    write: (page, words) => page.getByPlaceholder('Напишите что-нибудь').fill(words),
    send: 'Завершить',
    call: 'POST /api/v1/test/51/pass',
    savedData: ({ tests }) => tests,
  },
  'an event for the stage of a quest': {
    address: '/quest/student/176/stage/1762',
    open: (page) => press(page, 'Записаться'),
    write: (page) => page.getByRole('radio', { name: /ответы$/ }).check(),
    send: 'Подтвердить',
    call: 'POST /api/v1/quest/*',
    savedData: ({ quests }) => quests.choices,
    choice: '"1/17622"',
    isQueued: true,
  },
  'a registration for an event': {
    address: '/event/19',
    send: 'Записаться',
    call: 'POST /api/v1/event/*/signUp',
    savedData: ({ events }) => events.items[18]!.requests.has(1),
    choice: 'true',
  },
  'a cancelled registration for an event': {
    address: '/event/19',
    prepare: ({ events }) => events.items[18]!.requests.set(1, 'registration_accepted'),
    send: 'Отменить запись',
    call: 'POST /api/v1/event/*/signDown',
    savedData: ({ events }) => events.items[18]!.requests.has(1),
    choice: 'false',
  },
})
