import type { Locator, Page } from '@playwright/test'
import type { Portal } from '../portal'
import { signIns } from '../portal/people'
import { answered, expect, secondWindow, test, type } from './journey'

/** Sends a message as another person. */
async function write(portal: Portal, login: string, chat: number, text: string) {
  const { id } = portal.world.people.find((person) => person.login === login)!
  portal.world.sessions.set(login, id)
  const body = new FormData()
  body.append('text', `<p>${text}</p>`)
  const address = `http://localhost:8200/api/v1/messenger/chat/${chat}/messages`
  const headers = { Authorization: login }
  const answer = await portal.fetch(new Request(address, { method: 'POST', headers, body }))
  expect(answer.status).toBe(200)
}

/** After a start the messenger loads last. */
const afterStart = { timeout: 25_000 }

const messenger = (page: Page) => page.getByRole('dialog', { name: 'Коннект' })
const field = (page: Page) => page.getByRole('textbox', { name: 'Написать сообщение' })
const chatRow = (page: Page, name: string) =>
  messenger(page).getByRole('button', { name: new RegExp(name) })
const search = (page: Page) => messenger(page).getByRole('search').getByRole('textbox')
const message = (page: Page, text: string) => page.getByRole('log').getByText(text, { exact: true })
/** Like a long press. */
const openMenu = (text: Locator) => text.dispatchEvent('contextmenu')
/** Measured in a frame: between frames the app may not have corrected the position yet. */
const top = (locator: Locator) =>
  locator.evaluate(
    (element) =>
      new Promise<number>((resolve) =>
        requestAnimationFrame(() => resolve(element.getBoundingClientRect().top)),
      ),
  )

async function openChat(page: Page, signIn: () => Promise<void>, name: string) {
  await page.goto('/')
  await signIn()
  await page.getByRole('button', { name: /^Коннект/ }).click()
  await chatRow(page, name).click()
  await expect(field(page)).toBeVisible()
}

async function send(page: Page, text: string) {
  await field(page).click()
  await type(field(page), text)
  await page.getByRole('button', { name: 'Отправить' }).click()
}

test('a chat opens at the unread messages; sent and received messages show once', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await openChat(page, signIn, 'Тимур Сафин')
  await expect(page.getByText('Непрочитанные сообщения')).toBeInViewport()

  const answer = portal.delay('POST /api/v1/messenger/chat/*', 20_000)
  await send(page, 'Приходи к 11')
  await expect(message(page, 'Приходи к 11')).toBeVisible()
  await expect(field(page)).toHaveText('')
  answer()
  await write(portal, 'safin', 1, 'Спасибо большое!')
  await expect(message(page, 'Спасибо большое!')).toBeInViewport()
  await expect(message(page, 'Приходи к 11')).toHaveCount(1)
  // A visible message counts as read.
  const { messages, read } = portal.world.messenger.chats[0]!
  await expect.poll(() => read.get(1)).toBe(messages.at(-1)!.id)
  // The draft is gone after sending.
  await expect.poll(() => portal.world.messenger.chats[0]!.drafts.size).toBe(0)

  await phone.openLink('https://localhost:8200/messenger/open?chatId=2')
  await expect(message(page, 'Помню. Сделаю и пришлю')).toBeVisible()
  await write(portal, 'vorontsov', 2, 'Уже везут')
  await expect(message(page, 'Уже везут')).toBeInViewport()

  await phone.pressBack()
  await write(portal, 'belkina', 8, 'Анна, вы на месте?')
  await expect(messenger(page).getByRole('listitem').first()).toContainText('Анна, вы на месте?')
  await messenger(page).getByRole('listitem').last().scrollIntoViewIfNeeded()
  await expect(chatRow(page, 'Пользователь удалён')).toBeAttached()
})

test('the end of a chat stays in view while many messages arrive; a deleted message closes its menu', async ({
  page,
  signIn,
  portal,
}) => {
  await openChat(page, signIn, 'Марина Белкина')
  await send(page, 'Удалю за компьютером')
  await expect(page.getByRole('log').locator('.sending')).toHaveCount(0)
  await openMenu(message(page, 'Удалю за компьютером'))
  await expect(page.getByRole('button', { name: 'Изменить' })).toBeVisible()
  const { id } = portal.world.messenger.chats[7]!.messages.at(-1)!
  const headers = { Authorization: [...portal.world.sessions.keys()][0]! }
  const address = `http://localhost:8200/api/v1/messenger/message/${id}`
  await portal.fetch(new Request(address, { method: 'DELETE', headers }))
  await expect(page.getByRole('log')).not.toHaveClass(/dimmed/)

  await field(page).click()
  const news = Array.from({ length: 30 }, (_, i) => `Новость ${i}<br>из<br>трёх<br>строк`)
  const writing = type(field(page), 'Пока остальные пишут, пишу и я')
  for (const text of news) await write(portal, 'belkina', 8, text)
  await writing
  await expect(page.getByRole('log').getByText('Новость 29')).toBeInViewport()
})

test('late answers bring back neither a sent draft nor the result of a closed search', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await openChat(page, signIn, 'Марина Белкина')
  const { drafts, messages } = portal.world.messenger.chats[7]!
  await field(page).click()
  await type(field(page), 'Буду к шести')
  await expect.poll(() => drafts.size).toBe(1)
  const answer = portal.delay('POST /api/v1/messenger/chat/*', 20_000)
  await page.getByRole('button', { name: 'Отправить' }).click()
  await phone.pressBack()
  await chatRow(page, 'Марина Белкина').click()
  await expect(message(page, 'Буду к шести')).toBeInViewport()
  await expect(field(page)).toHaveText('')
  await page.keyboard.press('Tab')
  await field(page).click()
  await type(field(page), 'И Тимур')
  answer()
  const draft = () => [...drafts.values()].map(({ text }) => text)
  await expect.poll(draft).toEqual(['<p>И Тимур</p>'])
  await expect(field(page)).toHaveText('И Тимур')

  messages[40]!.text = '<p>Ключ у флориста</p>'
  const found = portal.delay('GET /api/v1/messenger/chat/8/messages/search', 20_000)
  await messenger(page).getByRole('button', { name: 'Поиск' }).click()
  await type(search(page), 'ключ')
  await found.received
  await phone.pressBack()
  const arrived = answered(page, /messages\/search/)
  found()
  await arrived
  await expect(message(page, 'Буду к шести')).toBeInViewport()
  await expect(page.getByRole('log').locator('mark')).toHaveCount(0)

  // A chat that was left before it opened stays unread.
  const { read } = portal.world.messenger.chats[0]!
  const before = read.get(1)
  const opened = portal.delay('GET /api/v1/messenger/user/*', 20_000)
  await phone.pressBack()
  await chatRow(page, 'Тимур Сафин').click()
  await opened.received
  await phone.pressBack()
  opened()
  await chatRow(page, 'Илья Воронцов').click()
  await expect(message(page, 'Помню. Сделаю и пришлю')).toBeVisible()
  expect(read.get(1)).toBe(before)
})

test('a message sent while its draft is being saved doesn’t return as a draft after a restart', async ({
  page,
  signIn,
  portal,
}) => {
  await openChat(page, signIn, 'Марина Белкина')
  const { drafts } = portal.world.messenger.chats[7]!
  const answer = portal.delay('POST /api/v1/messenger/chat/8/messages', 60_000)
  await field(page).click()
  await type(field(page), 'Буду к шести')
  await answer.received
  await page.getByRole('button', { name: 'Отправить' }).click()
  await expect(field(page)).toHaveText('')
  await page.goto('about:blank')
  answer()
  await expect.poll(() => drafts.size).toBe(1)

  await page.goto('/')
  await page.getByRole('button', { name: /^Коннект/ }).click()
  await chatRow(page, 'Марина Белкина').click()
  await expect(message(page, 'Буду к шести')).toBeInViewport()
  await expect.poll(() => drafts.size).toBe(0)
  await expect(field(page)).toHaveText('')
})

test('a long chat doesn’t jump while it grows above and below; the search scrolls to a message', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await openChat(page, signIn, 'Марина Белкина')
  const log = page.getByRole('log')
  await expect(log.getByText('Всегда пожалуйста').last()).toBeInViewport()

  const older = portal.delay('GET /api/v1/messenger/chat/8', 20_000)
  const scrollTop = () => log.evaluate((area) => area.scrollTop)
  // Older messages are still being drawn, so scroll relative to the end.
  await log.evaluate((area) => area.scrollBy(0, -300))
  // Only messages in view keep their position.
  const id = await log.evaluate((area) => {
    const { top } = area.getBoundingClientRect()
    const all = [...area.querySelectorAll<HTMLElement>('[data-message]')]
    return all.find((message) => message.getBoundingClientRect().top >= top)!.dataset.message
  })
  const read = log.locator(`[data-message="${id}"]`)
  const place = await top(read)
  older()
  await expect.poll(scrollTop).toBeGreaterThan(1000)
  expect(await top(read)).toBeCloseTo(place, 0)
  await write(portal, 'belkina', 8, 'Снизу')
  await expect(message(page, 'Снизу')).toBeAttached()
  expect(await top(read)).toBeCloseTo(place, 0)
  await page.getByRole('button', { name: 'К последним сообщениям' }).click()
  await expect(message(page, 'Снизу')).toBeInViewport()

  portal.world.messenger.chats[7]!.messages[40]!.text = '<p>Ключ у флориста</p>'
  await messenger(page).getByRole('button', { name: 'Поиск' }).click()
  await type(search(page), 'ключ')
  await expect(page.getByText('1 из 1 совпадения')).toBeVisible()
  await expect(log.getByText('Ключ', { exact: true })).toBeInViewport()
  await phone.pressBack()
  await send(page, 'Нашла')
  await expect(message(page, 'Нашла')).toBeInViewport()
  await expect(message(page, 'Снизу')).toBeVisible()
})

test('a reader who scrolls up while the chat is loading stays there', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  /** Scrolls up as soon as something is drawn within the selector. */
  const scrollUpAfterChange = (selector: string) =>
    page.evaluate((selector) => {
      const observer = new MutationObserver((changes) => {
        const area = document.querySelector('[role=log]')
        if (!area || !changes.some(({ target }) => (target as Element).matches(selector))) return
        observer.disconnect()
        area.scrollBy(0, -400)
      })
      observer.observe(document.body, { childList: true, subtree: true })
    }, selector)
  const log = page.getByRole('log')
  await page.getByRole('button', { name: /^Коннект/ }).click()

  // A short chat, whose field appears late and takes some room.
  await scrollUpAfterChange('*')
  await chatRow(page, 'Илья Воронцов').click()
  await expect(field(page)).toBeVisible()
  const first = log.locator('[data-message]').first()
  await expect(first).toBeInViewport({ ratio: 1 })
  const toChats = page.getByRole('button', { name: 'К списку чатов' })
  await toChats.click()

  await scrollUpAfterChange('[role=log] .message-section')
  await chatRow(page, 'Марина Белкина').click()
  const end = page.getByRole('button', { name: 'К последним сообщениям' })
  await expect(end).toBeVisible()
  await toChats.click()

  // More new messages than fit on a page: there is a gap after the loaded ones.
  const { messages } = portal.world.messenger.chats[7]!
  const last = messages.at(-1)!
  for (let i = 1; i <= 45; i++) {
    messages.push({ ...last, id: last.id + 1000 + i, text: `<p>Новость ${i}</p>` })
  }
  const answer = portal.delay('GET /api/v1/messenger/user/*', 20_000)
  await chatRow(page, 'Марина Белкина').click()
  await expect(log.getByText('Всегда пожалуйста').last()).toBeInViewport()
  await log.evaluate((area) => area.scrollBy(0, -1000))
  const id = await log.locator('[data-message]').nth(5).getAttribute('data-message')
  const read = log.locator(`[data-message="${id}"]`)
  const place = await top(read)
  await Promise.all([answered(page, /messenger\/user\//), answer()])
  await expect(end).toBeVisible()
  expect(await top(read)).toBeCloseTo(place, 0)
  await end.click()
  await expect(message(page, 'Новость 45')).toBeInViewport()
})

test('turning the phone keeps the position in a chat', async ({ page, signIn, portal }) => {
  for (const message of portal.world.messenger.chats[7]!.messages) {
    message.text = `<p>${'Слова '.repeat((message.id % 4) * 10 + 3)}${message.id}</p>`
  }
  await openChat(page, signIn, 'Марина Белкина')
  const log = page.getByRole('log')
  const isAtEdge = (locator: Locator) =>
    locator.evaluate((message) => {
      const edge = message.closest('[role=log]')!.getBoundingClientRect().top
      const { top, bottom } = message.getBoundingClientRect()
      return top < edge && bottom > edge
    })
  const turns = [
    { width: 640, height: 390 },
    { width: 390, height: 844 },
  ]
  const last = log.locator('[data-message]').last()
  await expect(last).toBeInViewport({ ratio: 1 })
  for (const size of turns) {
    await page.setViewportSize(size)
    await expect(last).toBeInViewport({ ratio: 1 })
  }

  // Scroll to the middle of a long message.
  const id = await log.evaluate((area) => {
    const edge = area.getBoundingClientRect().top
    const long = [...area.querySelectorAll<HTMLElement>('[data-message]')]
      .reverse()
      .find((item) => item.offsetHeight > 150 && item.getBoundingClientRect().top < edge - 500)!
    const { top, height } = long.getBoundingClientRect()
    area.scrollBy(0, top + height / 2 - edge)
    return long.dataset.message
  })
  const read = log.locator(`[data-message="${id}"]`)
  // Many messages above will change their height.
  await expect.poll(() => log.evaluate((area) => area.scrollTop)).toBeGreaterThan(2000)
  for (const size of [...turns, ...turns]) {
    await page.setViewportSize(size)
    await expect.poll(() => isAtEdge(read)).toBe(true)
  }
})

test('messages missed while offline don’t move the reader', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await openChat(page, signIn, 'Марина Белкина')
  const log = page.getByRole('log')
  await expect(log.locator('[data-message]').last()).toBeInViewport()
  const { messages, members } = portal.world.messenger.chats[7]!
  const author = members.find((id) => id !== portal.world.sessions.values().next().value)!
  const receiveWhileOffline = async (name: string) => {
    await setOnline(false)
    const last = messages.at(-1)!
    for (let i = 1; i <= 45; i++) {
      messages.push({ ...last, id: last.id + 1000 + i, author, text: `<p>${name} ${i}</p>` })
    }
  }

  // Older messages are still being drawn, so scroll relative to the end.
  await log.evaluate((area) => area.scrollBy(0, -400))
  const end = page.getByRole('button', { name: 'К последним сообщениям' })
  await expect(end).toBeVisible()
  await receiveWhileOffline('Новость')
  // Only messages in view keep their position.
  const id = await log.evaluate((area) => {
    const { top } = area.getBoundingClientRect()
    const isInView = (message: Element) => message.getBoundingClientRect().top >= top
    return [...area.querySelectorAll('[data-message]')].find(isInView)?.getAttribute('data-message')
  })
  const read = log.locator(`[data-message="${id}"]`)
  const place = await top(read)
  await setOnline(true)
  await expect(message(page, 'Новость 1')).toBeAttached()
  expect(await top(read)).toBeCloseTo(place, 0)
  await end.click()
  await expect(message(page, 'Новость 45')).toBeInViewport()

  // A reader at the end gets the button to the newer messages.
  await expect(end).toBeHidden()
  await receiveWhileOffline('Весть')
  await setOnline(true)
  await end.click()
  await expect(message(page, 'Весть 45')).toBeInViewport()
})

test('a message can be sent again after a refusal and is sent by itself after going online', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await openChat(page, signIn, 'Илья Воронцов')
  const accept = portal.fail('POST /api/v1/messenger/chat/2/messages', 500)
  await send(page, 'Первое')
  await expect(page.getByText('Не отправлено')).toBeVisible()
  accept()
  // No notice covers the message.
  await message(page, 'Первое').click()
  await page.getByRole('button', { name: 'Отправить ещё раз' }).click()
  await expect(page.getByText('Не отправлено')).toBeHidden()

  await setOnline(false)
  await send(page, 'Второе')
  await expect(message(page, 'Второе')).toBeVisible()
  await setOnline(true)
  const texts = () => portal.world.messenger.chats[1]!.messages.slice(-2).map(({ text }) => text)
  await expect.poll(texts).toEqual(['<p>Первое</p>', '<p>Второе</p>'])
  await expect(message(page, 'Второе')).toHaveCount(1)

  const remove = portal.fail('DELETE /api/v1/messenger/message/*', 403, { message: 'Нельзя' })
  await message(page, 'Второе').click({ button: 'right' })
  await page.getByRole('button', { name: 'Удалить' }).click()
  const question = page.getByRole('alertdialog')
  await question.getByRole('button', { name: 'Удалить' }).click()
  await expect(page.getByText('Нельзя', { exact: true })).toBeVisible()
  await expect(message(page, 'Второе')).toBeAttached()
  remove()
  await question.getByRole('button', { name: 'Удалить' }).click()
  await expect(page.getByRole('log').getByText('Сообщение удалено')).toBeVisible()
})

test('queued, refused and unfinished messages survive a restart', async ({
  page,
  signIn,
  portal,
  phone,
  setOnline,
}) => {
  await openChat(page, signIn, 'Илья Воронцов')
  const { chats } = portal.world.messenger
  const sent = (chat: number) => chats[chat - 1]!.messages.slice(-2).map(({ text }) => text)
  const accept = portal.fail('POST /api/v1/messenger/chat/2/messages', 500)
  await send(page, 'Первое')
  await expect(page.getByText('Не отправлено')).toBeVisible()
  accept()

  // A message doesn't wait for another chat's answer.
  const answer = portal.delay('POST /api/v1/messenger/chat/2/messages', 20_000)
  await send(page, 'Долгое')
  await page.getByRole('button', { name: 'К списку чатов' }).click()
  await chatRow(page, 'Марина Белкина').click()
  await send(page, 'Не жду')
  await expect.poll(() => sent(8)).toContain('<p>Не жду</p>')
  answer()
  await expect.poll(() => sent(2)).toContain('<p>Долгое</p>')

  await setOnline(false)
  await send(page, 'Из метро')
  await field(page).click()
  await type(field(page), 'И ещё')
  await page.reload()
  await setOnline(true)
  await expect.poll(() => sent(8), afterStart).toEqual(['<p>Не жду</p>', '<p>Из метро</p>'])

  // The messenger works after a change of language.
  await phone.openLink('com.quorvane.veltrano:///settings')
  await page.getByRole('button', { name: /^Язык/ }).click()
  await page.getByRole('button', { name: 'English' }).click()
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()
  await phone.pressBack()
  await page.getByRole('button', { name: /^Connect/ }).click()
  const connect = page.getByRole('dialog', { name: 'Connect' })
  await connect.getByRole('button', { name: /Марина Белкина/ }).click()
  await expect(connect.getByRole('textbox')).toHaveText('И ещё')
  await expect(message(page, 'Из метро')).toHaveCount(1)
  await page.goto('/messenger/open?chatId=2')
  await expect(message(page, 'Первое')).toBeVisible(afterStart)
  await expect(page.getByText('Not sent')).toBeVisible()
})

test('messages from two offline windows arrive once, though the sending window is closed', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await openChat(page, signIn, 'Илья Воронцов')
  const { window: other, phone } = await secondWindow(page, portal)
  await other.goto('/messenger/open?chatId=2')
  await expect(field(other)).toBeVisible(afterStart)
  await setOnline(false)
  await phone.network(false)
  await send(other, 'Из второго')
  await page.bringToFront()
  await send(page, 'Из первого')
  await send(page, 'И ещё')

  const call = 'POST /api/v1/messenger/chat/2/messages'
  const answer = portal.delay(call, 20_000)
  const sent = portal.requests.length
  await setOnline(true)
  const isSent = () =>
    portal.requests.slice(sent).some(({ method, path }) => call === `${method} ${path}`)
  await expect.poll(isSent).toBe(true)
  await phone.network(true)
  await page.close()
  answer()
  const texts = () => portal.world.messenger.chats[1]!.messages.slice(-3).map(({ text }) => text)
  await expect
    .poll(texts)
    .toEqual(expect.arrayContaining(['<p>И ещё</p>', '<p>Из второго</p>', '<p>Из первого</p>']))
})

test('a refused edit returns to the field; links and "back" open the chat at its message', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await openChat(page, signIn, 'Илья Воронцов')
  const own = 'Добрый! Да, на центральный стол. Фото из руководства по выкладке помнишь?'
  const accept = portal.fail('POST /api/v1/messenger/message/*', 403, { message: 'Поздно' })
  // The edit closes the search, which covers the field.
  await messenger(page).getByRole('button', { name: 'Поиск' }).click()
  await openMenu(message(page, own))
  await page.getByRole('button', { name: 'Изменить' }).click()
  await field(page).press('End')
  await type(field(page), ' Да?')
  await page.getByRole('button', { name: 'Сохранить' }).click()
  await expect(page.getByText('Поздно')).toBeVisible()
  await expect(message(page, own)).toBeVisible()
  await expect(field(page)).toHaveText(`${own} Да?`)
  accept()
  await page.getByRole('button', { name: 'Сохранить' }).click()
  await expect(message(page, `${own} Да?`)).toBeVisible()

  const linked = portal.world.messenger.chats[7]!.messages[40]!
  linked.text = '<a href="/news">Новости</a>'
  await page.goto(`/messenger/open?chatId=8&messageId=${linked.id}`)
  const link = page.getByRole('log').getByRole('link', { name: 'Новости' })
  await expect(link).toBeInViewport(afterStart)
  await link.click()
  await expect(page.getByRole('heading', { name: 'Новости', level: 1 })).toBeVisible()
  await phone.pressBack()
  await expect(link).toBeInViewport()
})

test('the drafts of a new message and of an edit are both restored', async ({
  page,
  signIn,
  portal,
}) => {
  await openChat(page, signIn, 'Илья Воронцов')
  await field(page).click()
  await type(field(page), 'Завтра привезут')
  await page.getByRole('button', { name: 'К списку чатов' }).click()
  await expect(chatRow(page, 'Илья Воронцов')).toContainText('Черновик: Завтра привезут')
  await expect.poll(() => portal.world.messenger.chats[1]!.drafts.size).toBe(1)

  await page.goto('/messenger/open?chatId=2')
  await expect(field(page)).toHaveText('Завтра привезут', afterStart)
  await openMenu(
    message(page, 'Добрый! Да, на центральный стол. Фото из руководства по выкладке помнишь?'),
  )
  await page.getByRole('button', { name: 'Изменить' }).click()
  await page.getByRole('button', { name: 'К списку чатов' }).click()
  await chatRow(page, 'Илья Воронцов').click()
  await expect(field(page)).toContainText('Добрый! Да')
  await field(page).press('End')
  await type(field(page), ' Да?')
  await page.getByRole('button', { name: 'Сохранить' }).click()
  await expect(page.getByText('Изменено')).toBeVisible()
  await expect(field(page)).toHaveText('Завтра привезут')
})

test('a user accepts the rules first; the next user sees nothing of their chats', async ({
  page,
  signIn,
  portal,
}) => {
  const me = portal.world.people.find(({ login }) => login === signIns.employee.login)!
  portal.world.messenger.agreements.delete(me.id)
  portal.world.messenger.chats = []
  await page.goto('/')
  await signIn(signIns.employee)
  await page.getByRole('button', { name: 'Коннект' }).click()
  await page.getByRole('button', { name: 'Принять правила' }).click()
  await expect(page.getByText('Чатов пока нет')).toBeVisible()
  await page.getByRole('button', { name: 'Найти коллегу' }).click()
  await type(search(page), 'соко')
  await chatRow(page, 'Анна Соколова').click()

  // A deleted draft doesn't return, also in an empty chat.
  const drafts = () => portal.world.messenger.chats[0]?.drafts.size
  await field(page).click()
  await type(field(page), 'Э')
  await expect.poll(drafts).toBe(1)
  await page.keyboard.press('Backspace')
  await expect.poll(drafts).toBe(0)
  await page.getByRole('button', { name: 'К списку чатов' }).click()
  await expect(messenger(page).getByRole('textbox')).toHaveValue('соко')
  await chatRow(page, 'Анна Соколова').click()
  await expect(page.getByText('Здесь пока ничего нет')).toBeVisible()
  await expect(field(page)).toHaveText('')
  await send(page, 'Здравствуйте!')
  await expect(message(page, 'Здравствуйте!')).toBeVisible()
  await expect(page.getByRole('log').locator('.sending')).toHaveCount(0)

  await page.goto('/logout')
  await page.getByRole('button', { name: 'Выйти' }).click()
  await signIn(signIns.manager)
  await page.getByRole('button', { name: /^Коннект/ }).click()
  await expect(chatRow(page, 'Илья Воронцов')).toContainText('Здравствуйте!')
  await expect(chatRow(page, 'Илья Воронцов')).not.toContainText('Вы:')
  expect(portal.world.messenger.agreements.has(me.id)).toBe(true)
})
