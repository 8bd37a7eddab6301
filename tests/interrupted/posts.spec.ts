import type { World } from '../../portal/world'
import type { Page } from '@playwright/test'
import { chooseFiles, expect, file, pastePicture, press, writeIn } from '../journey'
import { attach, interrupted, inWindow } from './table'

const commented = 'lesson/lesson/lix45'
function ownComment({ comments }: World) {
  const [own] = comments.threads.get(commented) ?? []
  if (own) return own
  const comment = {
    id: 2001,
    authorId: 1,
    published: new Date(),
    text: 'Запишу <b>себе</b>',
    files: [],
    likes: new Set<number>(),
    complaints: new Map<number, string>(),
  }
  comments.threads.set(commented, [comment])
  return comment
}
const ownMessage = ({ messenger }: World) =>
  messenger.chats[1]!.messages.find(({ text }) => text.includes('на центральный стол'))!
const communityPost = ({ posts }: World['communities']) => posts.find(({ id }) => id === 100)!
const ownPulse = ({ posts }: World['pulse']) => posts.find(({ authorId }) => authorId === 1)!

const paste = (page: Page) => pastePicture(page.locator('[contenteditable=true]').last())
async function attachPhoto(page: Page) {
  await press(page, 'Прикрепить файл')
  await chooseFiles(
    page.getByRole('button', { name: 'Сделать фото' }),
    file('IMG_1.jpg', 'image/jpeg'),
  )
}
const attachToPost = (page: Page) =>
  chooseFiles(page.getByRole('region', { name: 'Файлы' }).getByRole('button').last())

interrupted({
  'a comment': {
    address: '/lesson/lix45',
    open: (page) => press(page, /^Комментарии/),
    write: inWindow,
    waits: true,
    attachments: { 'POST /api/v1/comment/upload/file': attach('Прикрепить файл') },
    send: 'Отправить',
    again: (page) => press(page, 'Повторить'),
    call: 'POST /api/v1/comment',
    savedData: ({ comments }) => comments,
  },
  'a change of a comment': {
    address: '/lesson/lix45',
    prepare: (world) => ownComment(world),
    async open(page) {
      await press(page, /^Комментарии/)
      const own = page.getByRole('dialog').getByRole('article').first()
      await own.getByRole('button', { name: 'Действия' }).click()
      await press(page, 'Изменить')
    },
    write: inWindow,
    isQueued: true,
    send: 'Сохранить',
    call: 'POST /api/v1/comment/*',
    savedData: ({ comments }) => comments,
    concurrentEdit: {
      change: (world) => (ownComment(world).text = 'Новее'),
      remove: ({ comments }) => comments.threads.set(commented, []),
    },
  },
  'a pulse post': {
    address: '/pulse',
    open: (page) => press(page, /Анна, что нового/),
    write: inWindow,
    attachments: {
      'POST /api/v1/pulse/uploadFile': attach(/^Файл/),
      'POST /api/tinymce/upload': paste,
    },
    send: 'Отправить',
    call: 'POST /api/v1/pulse',
    savedData: ({ pulse }) => pulse,
  },
  'a change of a pulse post': {
    address: '/pulse',
    prepare: ({ pulse }) => (pulse.posts[0]!.authorId = 1),
    async open(page) {
      const own = page.getByRole('article').filter({ hasText: 'Анна Соколова' }).first()
      await own.getByRole('button', { name: 'Действия' }).click()
      await press(page, 'Изменить')
    },
    write: inWindow,
    send: 'Отправить',
    call: 'POST /api/v1/pulse/*',
    savedData: ({ pulse }) => pulse,
    concurrentEdit: {
      change: ({ pulse }) => (ownPulse(pulse).text = '<p>Новее</p>'),
      remove: ({ pulse }) => pulse.posts.splice(pulse.posts.indexOf(ownPulse(pulse)), 1),
    },
  },
  'a blog post': {
    address: '/blogs/edit',
    asks: true,
    async write(page, words) {
      await page.getByLabel('Заголовок').fill('Утро на складе')
      await page.getByLabel('Краткое описание').fill('Кофе, рассвет и первый грузовик')
      await writeIn(page.locator('[contenteditable=true]'), words)
    },
    attachments: {
      'POST /api/v1/blogs/uploadFile': attachToPost,
      'POST /api/tinymce/upload': paste,
    },
    send: 'Опубликовать',
    call: 'POST /api/v1/blogs',
    savedData: ({ blogs }) => blogs,
    successText: 'Пост создан',
  },
  'a change of a blog post': {
    address: '/blogs/edit/499',
    asks: true,
    write: (page, words) => page.getByLabel('Заголовок').fill(words),
    attachments: {
      'POST /api/v1/blogs/uploadFile': attachToPost,
      'POST /api/tinymce/upload': paste,
    },
    send: 'Опубликовать',
    call: 'POST /api/v1/blogs/499',
    savedData: ({ blogs }) => blogs,
    successText: 'Пост изменён',
    concurrentEdit: {
      change: ({ blogs }) => (blogs.posts.find(({ id }) => id === 499)!.title = 'Новее'),
      remove: ({ blogs }) => (blogs.posts = blogs.posts.filter(({ id }) => id !== 499)),
    },
  },
  'a community post': {
    address: '/community/1/new',
    asks: true,
    async write(page, words) {
      await page.getByLabel('Заголовок').fill('Обмен книгами')
      await writeIn(page.locator('[contenteditable=true]'), words)
    },
    attachments: {
      'POST /api/v1/community/uploadFile': attachToPost,
      'POST /api/tinymce/upload': paste,
    },
    send: 'Отправить',
    call: 'POST /api/v1/community/1/recordContentCreate',
    savedData: ({ communities }) => communities,
  },
  'a change of a community post': {
    address: '/community/1/record/100/edit',
    asks: true,
    write: (page, words) => page.getByLabel('Заголовок').fill(words),
    send: 'Отправить',
    call: 'POST /api/v1/community/1/recordContentEdit/*',
    savedData: ({ communities }) => communities,
    concurrentEdit: {
      change: ({ communities }) => (communityPost(communities).title = 'Новее'),
      remove: ({ communities }) =>
        communities.posts.splice(communities.posts.indexOf(communityPost(communities)), 1),
    },
  },
  'a message': {
    address: '/',
    async open(page) {
      await press(page, /^Коннект/)
      await press(page, /^Марина Белкина/)
    },
    write: (page, words) =>
      writeIn(page.getByRole('textbox', { name: 'Написать сообщение' }), words),
    waits: true,
    attachments: { 'POST /api/v1/file/upload': attachPhoto },
    send: 'Отправить',
    async again(page, words) {
      await page.getByRole('log').getByText(words).click()
      await press(page, 'Отправить ещё раз')
    },
    call: 'POST /api/v1/messenger/chat/8/messages',
    savedData: ({ messenger }) => messenger.chats[7]!.messages,
  },
  'a change of a message': {
    address: '/',
    async open(page) {
      await press(page, /^Коннект/)
      await page
        .getByRole('dialog')
        .getByRole('button', { name: /^Илья Воронцов/ })
        .click()
      const own = page.getByRole('log').getByText('Да, на центральный стол')
      await expect(own).toBeVisible()
      // The message may still be open for editing.
      if (await page.getByRole('button', { name: 'Сохранить' }).isVisible()) return
      await own.click({ button: 'right' })
      await press(page, 'Изменить')
    },
    async write(page, words) {
      const field = page.getByRole('dialog').locator('[contenteditable=true]')
      await field.press('End')
      await expect(field).toBeFocused()
      // Not `type`: WebKit's driver has only Latin keys for this field.
      await page.keyboard.insertText(words)
    },
    isQueued: true,
    send: 'Сохранить',
    call: 'POST /api/v1/messenger/message/*',
    savedData: ({ messenger }) => messenger.chats[1]!.messages,
    concurrentEdit: {
      change: (world) => (ownMessage(world).text += ' Новее'),
      remove: (world) => (ownMessage(world).deleted = true),
    },
  },
  'a complaint about a post': {
    address: '/pulse/40',
    async open(page) {
      await press(page, 'Действия с постом')
      await press(page, 'Пожаловаться')
      await page.getByText('Недостоверная информация').click()
    },
    send: 'Отправить',
    call: 'POST /api/v1/pulse/*/complain',
    savedData: ({ pulse }) => pulse.posts.map(({ complaints }) => complaints),
    choice: 'Недостоверная информация',
    successText: 'Жалоба отправлена',
    isUnconfirmed: true,
  },
  'a subscription to a community': {
    address: '/community/3',
    send: 'Вступить',
    call: 'POST /api/v1/community/3/join',
    savedData: ({ communities }) => communities.all[2]!.members.has(1),
    choice: 'true',
    successText: 'Вы вступили в сообщество',
  },
})
