import { expect, press } from '../journey'
import { interrupted } from './table'

/** Single taps: nothing is restored after a restart. */
interrupted({
  'a status': {
    address: '/profile/me',
    write: (page) => expect(page.getByRole('button', { name: 'Установить статус' })).toBeVisible(),
    send: ['Установить статус', 'На обучении'],
    call: 'POST /api/v1/user/status/update',
    savedData: ({ people }) => [people[0]!.statusId],
    choice: '[3]',
    successText: 'Статус установлен',
  },
  'following a colleague': {
    address: '/profile/user/5',
    async open(page) {
      await press(page, 'Подписаться')
      await press(page, 'Блоги')
    },
    send: 'Применить',
    call: 'POST /api/v1/user/*/subscribe',
    savedData: ({ profiles }) => [profiles.follows.get('1 5')],
    choice: '["blogs"]',
    except: {
      'the app ends during the request': 'repeating the taps would revert it',
    },
  },
  'a notification setting': {
    address: '/notification-manager',
    prepare: ({ people }) => (people[0]!.isAdministrator = true),
    open: (page) =>
      page
        .getByRole('article')
        .filter({ hasText: 'Квесты' })
        .getByLabel('Push-уведомления')
        .check(),
    asks: true,
    send: 'Сохранить',
    call: 'POST /api/v1/notification_manager/configs',
    savedData: ({ notificationManager }) => notificationManager.switched,
    choice: '"quest_news.push":true',
    successText: 'Изменения сохранены',
  },
})
