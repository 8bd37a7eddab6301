import type { World } from '../../portal/world'
import { expect, press } from '../journey'
import { choosePhoto, interrupted, inWindow } from './table'

const isAward = (text: string) => text.includes('спасибо за утро без паники')
const award = ({ stars }: World) => stars.awards.find(({ text }) => isAward(text))!

interrupted({
  'a congratulation': {
    address: '/birthday/today',
    async open(page) {
      // The page, not home, which has the same button.
      await expect(page).toHaveURL('/birthday/today')
      await page
        .getByRole('article')
        .filter({ hasText: 'Марина Белкина' })
        .getByRole('button', { name: 'Поздравить' })
        .click()
    },
    write: inWindow,
    send: 'Отправить',
    call: 'POST /api/v1/birthday/*',
    savedData: ({ birthdays }) => birthdays,
    successText: 'Поздравление отправлено!',
  },
  'an award': {
    address: '/stars/user/12',
    open: (page) => press(page, 'Наградить'),
    write: (page, words) => page.getByLabel('За что?').fill(words),
    send: 'Наградить',
    call: 'POST /api/v1/stars/reward',
    savedData: ({ stars }) => stars,
    successText: 'Награда отправлена',
  },
  'a change of an award': {
    address: '/stars/user/11',
    open: (page) => page.getByText('спасибо за утро без паники').click(),
    write: (page, words) => page.getByLabel('За что?').fill(words),
    send: 'Изменить награду',
    call: 'POST /api/v1/stars/reward/*',
    savedData: ({ stars }) => stars,
    successText: 'Награда изменена',
    concurrentEdit: {
      change: (world) => (award(world).text = 'Тимур, спасибо за утро без паники! Новее'),
      remove: ({ stars }) => (stars.awards = stars.awards.filter(({ text }) => !isAward(text))),
    },
  },
  'a message to the support': {
    address: '/tech-support',
    open: (page) => page.getByRole('checkbox').check(),
    write: (page, words) => page.getByLabel('Сообщение').fill(words),
    send: 'Отправить',
    call: 'POST /v2/email/send',
    savedData: ({ mails }) => mails,
    successText: 'Спасибо за обращение!',
    except: {
      'the answer is lost':
        'a sent e-mail can’t be looked up: the app says that it may have arrived',
      'the portal refuses': 'the mail service gives no reason',
      'the session ends': 'the mail service needs no session',
    },
  },
  'a new avatar': {
    address: '/profile/me',
    async send(page, words) {
      const change = page.getByRole('button', { name: 'Загрузить фото' })
      await change.click()
      await expect(change).toHaveCount(2)
      await change.last().click()
      await choosePhoto(page, words)
    },
    call: 'POST /api/v1/user/avatar/upload',
    savedData: ({ people }) =>
      people[0]!.avatars.map(({ image }) => decodeURIComponent(image.split('/').at(-1)!)),
    except: {
      'the portal fails': 'nothing was written: a photo is chosen again',
      'the portal refuses': 'the same',
      'the session ends': 'the same',
      'the app ends offline, and the session expires': 'the same',
    },
  },
})
