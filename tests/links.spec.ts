import { expect, open, test } from './journey'

const lesson = { event: 'lessons/published', data: JSON.stringify({ id: 1 }) }

test('a tap on a push leads to its page, also when it starts the app', async ({
  page,
  phone,
  portal,
  signIn,
}) => {
  await page.goto('/')
  await signIn()
  await expect(page).toHaveURL('/')
  await expect.poll(() => phone.calls('PushNotifications.register')).toHaveLength(1)

  await phone.tapPush(lesson)
  await expect(page).toHaveURL('/lesson/1')
  await phone.startByPush(lesson)
  await expect(page).toHaveURL('/lesson/1')

  // A page that only the portal has opens over the app, with the person signed in there.
  await phone.tapPush({ url: 'http://localhost:8200/wiki?page=2' })
  const [token] = portal.world.sessions.keys()
  const returnUrl = encodeURIComponent('http://localhost:8200/wiki?page=2')
  await expect
    .poll(() => phone.calls('Browser.open'))
    .toEqual([{ url: `http://localhost:8200/enter?token=${token}&returnUrl=${returnUrl}` }])
  await expect(page).toHaveURL('/lesson/1')
})

test('links from outside open pages of the app and nothing else', async ({
  page,
  phone,
  signIn,
}) => {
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

test('what people write on the portal can be read and followed, but never runs', async ({
  page,
  portal,
  signIn,
}) => {
  portal.world.notices[0]!.text = `Отзыв: <a href="javascript:document.title='run'">первый</a>
    <a href="/study/lessons/1">второй</a> <img src="/no" onerror="document.title='run'">
    <iframe src="javascript:parent.document.title='run'"></iframe>
    <svg><animate onbegin="document.title='run'" attributeName="x" dur="1s"></svg>
    <img alt="Карта" usemap="#map" src="/picture/face/4.svg" width="40" height="40">
    <map name="map"><area shape="default" href="/study/lessons/2"></map>`
  portal.world.notices[1]!.text = `<b style="--all:fixed; position:var(--all); inset:0">Реклама</b>`
  await open(page, signIn, '/notifications')
  await page.getByText('первый').click()
  await expect(page).toHaveURL('/notifications')
  await expect(page).not.toHaveTitle('run')
  await page.getByRole('link', { name: 'второй' }).click()
  await expect(page).toHaveURL('/lesson/1')
  await page.goBack()
  await page.getByAltText('Карта').click({ force: true })
  await expect(page).toHaveURL('/lesson/2')
})

test('a link to another record leaves nothing of the one that is open', async ({
  page,
  phone,
  signIn,
}) => {
  await open(page, signIn, '/quiz/215/passing')
  await expect(page.getByText('Вопрос 1 из 5')).toBeVisible()
  await phone.openLink('com.quorvane.veltrano:///quiz/216/passing')
  await expect(page.getByText('Вопрос 2 из 2')).toBeVisible()
})
