import type { Locator, Page } from '@playwright/test'
import type { Portal } from '../portal'
import { signIns } from '../portal/people'
import { answered, expect, secondWindow, test, type } from './journey'

/** Somebody else writes, in an app of their own. */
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

/** The messenger comes after everything that a new start shows first. */
const afterStart = { timeout: 25_000 }

const messenger = (page: Page) => page.getByRole('dialog', { name: 'Коннект' })
const field = (page: Page) => page.getByRole('textbox', { name: 'Написать сообщение' })
const chatRow = (page: Page, name: string) =>
  messenger(page).getByRole('button', { name: new RegExp(name) })
const search = (page: Page) => messenger(page).getByRole('search').getByRole('textbox')
const message = (page: Page, text: string) => page.getByRole('log').getByText(text, { exact: true })
/** As a held finger does. */
const openMenu = (words: Locator) => words.dispatchEvent('contextmenu')
/** As a frame shows it: between two of them what is drawn above may not be counted yet. */
const top = (place: Locator) =>
  place.evaluate(
    (element) =>
      new Promise<number>((tell) =>
        requestAnimationFrame(() => tell(element.getBoundingClientRect().top)),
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

test('a conversation: unread messages first, what is sent and what comes stands there once', async ({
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
  // Whoever looks on has read it.
  const { messages, read } = portal.world.messenger.chats[0]!
  await expect.poll(() => read.get(1)).toBe(messages.at(-1)!.id)
  // What had been saved while it was written isn't offered a second time.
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

test('whoever is writing stays at the end while many messages come; the menu of one that is gone closes', async ({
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

test('late answers: what was sent isn’t offered again, a search that was left leads nowhere', async ({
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
})

test('a message that was sent while its draft was on its way isn’t offered again, though the app ends', async ({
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

test('a long chat: nothing jumps while it grows above and below; a found message opens', async ({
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
  // The chat grows upwards while it is being drawn: only its end is a place to count from.
  await log.evaluate((area) => area.scrollBy(0, -300))
  // What lies above the messages in view may move.
  const id = await log.evaluate((area) => {
    const { top } = area.getBoundingClientRect()
    const all = [...area.querySelectorAll<HTMLElement>('[data-message]')]
    return all.find((one) => one.getBoundingClientRect().top >= top)!.dataset.message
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

test('whoever scrolls up while a chat is still coming stays there', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  /** At once, as soon as it is drawn, or when more is drawn above. */
  const scrollUpIn = (drawn: string) =>
    page.evaluate((drawn) => {
      const look = new MutationObserver((changes) => {
        const area = document.querySelector('[role=log]')
        if (!area || !changes.some(({ target }) => (target as Element).matches(drawn))) return
        look.disconnect()
        area.scrollBy(0, -400)
      })
      look.observe(document.body, { childList: true, subtree: true })
    }, drawn)
  const log = page.getByRole('log')
  await page.getByRole('button', { name: /^Коннект/ }).click()

  // Hardly longer than the screen; its field comes late and takes some room.
  await scrollUpIn('*')
  await chatRow(page, 'Илья Воронцов').click()
  await expect(field(page)).toBeVisible()
  const first = log.locator('[data-message]').first()
  await expect(first).toBeInViewport({ ratio: 1 })
  const toChats = page.getByRole('button', { name: 'К списку чатов' })
  await toChats.click()

  await scrollUpIn('[role=log] .message-section')
  await chatRow(page, 'Марина Белкина').click()
  const end = page.getByRole('button', { name: 'К последним сообщениям' })
  await expect(end).toBeVisible()
  await toChats.click()

  // More than joins on to what is known of it.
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

test('on a phone that is turned a chat stays where it is read, its end at its end', async ({
  page,
  signIn,
  portal,
}) => {
  for (const message of portal.world.messenger.chats[7]!.messages) {
    message.text = `<p>${'Слова '.repeat((message.id % 4) * 10 + 3)}${message.id}</p>`
  }
  await openChat(page, signIn, 'Марина Белкина')
  const log = page.getByRole('log')
  const isRead = (one: Locator) =>
    one.evaluate((message) => {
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

  // In the middle of a long message.
  const id = await log.evaluate((area) => {
    const edge = area.getBoundingClientRect().top
    const long = [...area.querySelectorAll<HTMLElement>('[data-message]')]
      .reverse()
      .find((one) => one.offsetHeight > 150 && one.getBoundingClientRect().top < edge - 500)!
    const { top, height } = long.getBoundingClientRect()
    area.scrollBy(0, top + height / 2 - edge)
    return long.dataset.message
  })
  const read = log.locator(`[data-message="${id}"]`)
  // Much that gets another height lies above.
  await expect.poll(() => log.evaluate((area) => area.scrollTop)).toBeGreaterThan(2000)
  for (const size of [...turns, ...turns]) {
    await page.setViewportSize(size)
    await expect.poll(() => isRead(read)).toBe(true)
  }
})

test('all that came while the line was down leaves the reader where they are', async ({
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
  const miss = async (name: string) => {
    await setOnline(false)
    const last = messages.at(-1)!
    for (let i = 1; i <= 45; i++) {
      messages.push({ ...last, id: last.id + 1000 + i, author, text: `<p>${name} ${i}</p>` })
    }
  }

  // The chat grows upwards while it is being drawn: only its end is a place to count from.
  await log.evaluate((area) => area.scrollBy(0, -400))
  const end = page.getByRole('button', { name: 'К последним сообщениям' })
  await expect(end).toBeVisible()
  await miss('Новость')
  // What is out of view may stand anywhere.
  const id = await log.evaluate((area) => {
    const { top } = area.getBoundingClientRect()
    const isRead = (one: Element) => one.getBoundingClientRect().top >= top
    return [...area.querySelectorAll('[data-message]')].find(isRead)?.getAttribute('data-message')
  })
  const read = log.locator(`[data-message="${id}"]`)
  const place = await top(read)
  await setOnline(true)
  await expect(message(page, 'Новость 1')).toBeAttached()
  expect(await top(read)).toBeCloseTo(place, 0)
  await end.click()
  await expect(message(page, 'Новость 45')).toBeInViewport()

  // Whoever was at the end sees that there is more.
  await expect(end).toBeHidden()
  await miss('Весть')
  await setOnline(true)
  await end.click()
  await expect(message(page, 'Весть 45')).toBeInViewport()
})

test('what the portal refuses or the network loses isn’t lost', async ({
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
  // Nothing else tells of it and lies over the message.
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

test('a restart: what waited goes out by itself, what was refused and what was begun is still there', async ({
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

  // One chat waits for nobody else's answer.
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

  // The portal's texts come anew with another language, the messenger stays.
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

test('two windows write without a network: all of it arrives once, though the sending one is closed', async ({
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

test('a refused change is in its field again; a link opens the very message', async ({
  page,
  signIn,
  portal,
}) => {
  await openChat(page, signIn, 'Илья Воронцов')
  const own = 'Добрый! Да, на центральный стол. Фото из руководства по выкладке помнишь?'
  const accept = portal.fail('POST /api/v1/messenger/message/*', 403, { message: 'Поздно' })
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

  const { id } = portal.world.messenger.chats[7]!.messages[40]!
  await page.goto(`/messenger/open?chatId=8&messageId=${id}`)
  await expect(page.locator(`[data-message="${id}"]`)).toBeInViewport(afterStart)
})

test('a draft and a change that was begun are there again; one doesn’t cost the other', async ({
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

test('the rules come first; nothing of a person stays for the next one', async ({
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

  // A draft that was thought better of stays away, also where there is no message to take its place.
  const drafts = () => portal.world.messenger.chats[0]?.drafts.size
  await field(page).click()
  await type(field(page), 'Э')
  await expect.poll(drafts).toBe(1)
  await page.keyboard.press('Backspace')
  await expect.poll(drafts).toBe(0)
  await page.getByRole('button', { name: 'К списку чатов' }).click()
  await messenger(page).getByRole('textbox').fill('соко')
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
