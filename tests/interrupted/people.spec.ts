import { interrupted, inWindow, press } from './table'

interrupted({
  'a congratulation': {
    address: '/birthday/today',
    open: (page) =>
      page
        .getByRole('article')
        .filter({ hasText: 'Марина Белкина' })
        .getByRole('button', { name: 'Поздравить' })
        .click(),
    write: inWindow,
    send: 'Отправить',
    call: 'POST /api/v1/birthday/*',
    kept: ({ birthdays }) => birthdays,
    thanks: 'Поздравление отправлено!',
  },
  'an award': {
    address: '/stars/user/12',
    open: (page) => press(page, 'Наградить'),
    write: (page, words) => page.getByLabel('За что?').fill(words),
    send: 'Наградить',
    call: 'POST /api/v1/stars/reward',
    kept: ({ stars }) => stars,
    thanks: 'Награда отправлена',
  },
})
