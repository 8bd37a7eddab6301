import { expect, open, readTo, test } from './journey'

const lesson = { event: 'lessons/published', data: JSON.stringify({ id: 1 }) }

test('a tapped push notification opens its page, also if it starts the app', async ({
  page,
  phone,
  portal,
  signIn,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  await expect.poll(() => phone.calls('PushNotifications.register')).toHaveLength(1)

  // A chat opens over home, whose address stays: another one would be a further step for "back".
  await phone.tapPush({ url: '/messenger/open?chatId=2' })
  await expect(page.getByText('Помню. Сделаю и пришлю')).toBeVisible()
  await expect(page).toHaveURL('/')

  await phone.tapPush(lesson)
  await expect(page).toHaveURL('/lesson/1')
  await phone.startByPush(lesson)
  await expect(page).toHaveURL('/lesson/1')

  // A page of the portal opens in the in-app browser, signed in.
  await phone.tapPush({ url: 'http://localhost:8200/wiki?page=2' })
  const [token] = portal.world.sessions.keys()
  const returnUrl = encodeURIComponent('http://localhost:8200/wiki?page=2')
  await expect
    .poll(() => phone.calls('Browser.open'))
    .toEqual([{ url: `http://localhost:8200/enter?token=${token}&returnUrl=${returnUrl}` }])
  await expect(page).toHaveURL('/lesson/1')

  // A list shows what a push notification announces, also if it is open already.
  const list = { url: '/study/lessons' }
  await phone.tapPush(list)
  await expect(page.getByText('Как рассказать о товаре')).toBeVisible()
  portal.world.lessons[0]!.title = 'Новая касса'
  await phone.tapPush(list)
  await expect(page.getByText('Новая касса')).toBeVisible()
})

test('external links only open pages of the app', async ({ page, phone, signIn }) => {
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  await phone.openLink('http://localhost:8200/study/lessons/1#end')
  await expect(page).toHaveURL('/lesson/1#end')
  await phone.openLink('http://localhost:8200/wiki')
  await phone.openLink('https://example.com')
  await phone.openLink('com.quorvane.veltrano:///settings')
  await expect(page).toHaveURL('/settings')
  expect(await phone.calls('Browser.open')).toEqual([])
})

test('scripts in the portal’s texts never run', async ({ page, portal, signIn }) => {
  portal.world.notices[0]!.text = `Отзыв: <a href="javascript:document.title='run'">первый</a>
    <a href="/study/lessons/1">второй</a> <img src="/no" onerror="document.title='run'">
    <iframe src="javascript:parent.document.title='run'"></iframe>
    <svg><animate onbegin="document.title='run'" attributeName="x" dur="1s"></svg>
    <img alt="Карта" usemap="#map" src="/picture/face/4.svg" width="40" height="40">
    <map name="map"><area shape="default" href="/study/lessons/2"></map>`
  portal.world.notices[1]!.text = `<b style="--all:fixed; position:var(--all); inset:0">Реклама</b>`
  await open(page, signIn, '/notifications')
  const notices = page.getByRole('article')
  await (await readTo(notices, 'Отзыв')).getByText('первый').click()
  await expect(page).toHaveURL('/notifications')
  await expect(page).not.toHaveTitle('run')
  await page.getByRole('link', { name: 'второй' }).click()
  await expect(page).toHaveURL('/lesson/1')
  await page.goBack()
  await (await readTo(notices, 'Отзыв')).getByAltText('Карта').click({ force: true })
  await expect(page).toHaveURL('/lesson/2')
})

test('a link to another record replaces the open one completely', async ({
  page,
  phone,
  signIn,
}) => {
  await open(page, signIn, '/quiz/215')
  const former = page.getByText('Как вам работается в этом сезоне')
  await expect(former.first()).toBeVisible()
  await phone.openLink('com.quorvane.veltrano:///quiz/216')
  await expect(page.getByText('Это займёт пару минут').first()).toBeVisible()
  await expect(former).toHaveCount(0)
})

test('foreign links start no test, open no foreign document and get no token', async ({
  page,
  phone,
  portal,
  signIn,
}) => {
  await open(page, signIn, '/notifications')
  await expect(page.getByRole('heading', { name: 'Уведомления' })).toBeVisible()
  for (const [link, place] of [
    ['test/51/pass', '/test/51'],
    ['quiz/216/passing', '/quiz/216'],
    ['pdf-viewer?file=https://evil.example/1.pdf&title=Приказ', '/'],
    ['pdf-viewer?file=/api/v1/logout', '/'],
    ['admin', '/'],
    ['login-oauth-result?token=other&portal=http://localhost:8200', '/'],
  ] as const) {
    await phone.openLink('com.quorvane.veltrano:///settings')
    await expect(page).toHaveURL('/settings')
    await phone.openLink(`com.quorvane.veltrano:///${link}`)
    await expect(page).toHaveURL((url) => url.pathname === place)
  }
  const sentRequests = portal.requests.map(({ path }) => path)
  expect(sentRequests.filter((path) => /pass$|quiz\/start|logout/.test(path))).toEqual([])
  expect(await phone.calls('Browser.open')).toEqual([])
})

test('a frame in a text opens no window before it is tapped', async ({ page, portal, signIn }) => {
  const opened: string[] = []
  page.on('dialog', (dialog) => {
    opened.push(dialog.message())
    void dialog.dismiss()
  })
  page.context().on('page', () => void opened.push('a window'))
  page.on('download', () => void opened.push('a download'))
  const body = `<a href="data:,1" download>Готово</a><script>
    open('/'); prompt('Пароль'); document.querySelector('a').click()</script>`
  await page.route('https://evil.example/**', (route) =>
    route.fulfill({ contentType: 'text/html; charset=utf-8', body }),
  )
  portal.world.notices[0]!.text = `Отзыв <iframe src="https://evil.example"></iframe>`
  await open(page, signIn, '/notifications')
  await readTo(page.getByRole('article'), 'Отзыв')
  await expect(page.frameLocator('iframe').getByText('Готово')).toBeVisible()
  expect(opened).toEqual([])
})

test('foreign frames and captions can’t sign the user out or cover the page', async ({
  page,
  phone,
  portal,
  signIn,
  baseURL,
}) => {
  const trap = `<a href="https://evil.example" style="position:fixed;inset:0;z-index:99999">.</a>`
  portal.world.notices[0]!.text = `Отзыв <iframe src="${baseURL}/logout" width="300"></iframe>`
  // The list of chats shows messages as captions.
  for (const chat of portal.world.messenger.chats) {
    chat.messages.at(-1)!.text = `Привет <table height="3000"><tr><td>${trap}</table>`
  }
  await open(page, signIn, '/notifications')
  await readTo(page.getByRole('article'), 'Отзыв')
  const frame = page.frameLocator('iframe').locator('#app')
  await expect(frame).toBeAttached()
  await expect(frame).toBeEmpty()

  await page.goto('/')
  await page.getByRole('button', { name: /^Коннект/ }).click()
  await expect(page.getByText('Привет').first()).toBeVisible()
  const foreign = page.locator('a[href*=evil]')
  const sizes = await foreign.evaluateAll((links) => links.map((link) => link.clientHeight))
  expect(Math.max(0, ...sizes)).toBeLessThan(60)
  const covering = await page.evaluate(() =>
    [20, 400, 800].filter((y) => document.elementFromPoint(195, y)?.closest('a[href*=evil]')),
  )
  expect(covering).toEqual([])

  const post = portal.world.blogs.posts.find(({ id }) => id === 499)!
  const player = `<iframe src="https://evil.example"></iframe>`
  const title = `<a href="https://evil.example">Смена</a> ${player}`
  Object.assign(post, { title, text: `<div class="player">${player}</div>` })
  await page.goto('/blogs')
  const card = await readTo(page.getByRole('article'), 'Смена')
  const heading = card.getByRole('heading')
  await expect(heading.locator('iframe')).toHaveCount(0)
  await heading.click({ position: { x: 20, y: 10 } })
  await expect(page).toHaveURL('/blogs/499')
  await page.goto('/blogs/edit/499')
  const edited = page.locator('[contenteditable] iframe')
  await expect(edited).toHaveAttribute('sandbox', /^(?!.*top-navigation)/)

  // A link to sign out asks first. Afterwards there are no push notifications.
  await page.goto('/logout')
  await expect.poll(phone.receivesPushes).toBe(true)
  await page.getByRole('button', { name: 'Выйти' }).click()
  await expect(page).toHaveURL(/login/)
  await expect.poll(phone.receivesPushes).toBe(false)
})

test('after a link to another record, "back" restores the scroll position', async ({
  page,
  phone,
  signIn,
}) => {
  await open(page, signIn, '/event/20')
  const end = page.getByText('Ответственный сотрудник')
  await end.scrollIntoViewIfNeeded()
  // The page stores its scroll position in the next frame.
  await expect(end).toBeInViewport()
  await phone.openLink('com.quorvane.veltrano:///event/21')
  const title = page.getByRole('heading', { name: 'Первая помощь' })
  await expect(title).toBeInViewport({ ratio: 1 })
  await page.mouse.move(200, 600)
  await page.mouse.wheel(0, 150)
  await expect(title).not.toBeInViewport({ ratio: 1 })
  await page.goBack()
  await expect(end).toBeInViewport()
})

test('"back" in the header replaces a page that a link opened', async ({ page, phone, signIn }) => {
  await open(page, signIn, '/')
  const pages = { '/blogs/1': '/blogs', '/stars/results': '/stars', '/notifications': '/' }
  for (const [opened, list] of Object.entries(pages)) {
    await page.goto(opened)
    await page.getByRole('button', { name: 'Назад' }).click()
    await expect(page).toHaveURL(list)
    const before = (await phone.calls('App.minimizeApp')).length
    await phone.pressBack()
    await expect.poll(() => phone.calls('App.minimizeApp')).toHaveLength(before + 1)
  }
})
