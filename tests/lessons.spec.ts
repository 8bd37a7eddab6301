import type { Page } from '@playwright/test'
import { choose, expect, open, test } from './journey'

/** In the visible list: the lists of other categories are beside the screen. */
const lesson = (page: Page, title: string) =>
  page.locator('[role=tabpanel]:not([inert])').getByRole('link', { name: title, exact: true })

test('the lists of lessons load by tab, swipe, address and scrolling', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/lessons')
  await expect(lesson(page, 'Как рассказать о товаре')).toBeVisible()

  const rows = page.getByRole('tabpanel').first().getByRole('listitem')
  const secondPages = () =>
    portal.requests.filter(
      ({ path, query }) => path === '/api/v1/lesson' && query.get('page') === '2',
    ).length
  const restore = portal.fail('GET /api/v1/lesson', 502)
  await rows.last().scrollIntoViewIfNeeded()
  const again = page.getByRole('button', { name: 'Обновить' })
  await expect(again).toBeVisible()
  restore()
  expect(secondPages()).toBe(1)
  await expect(again).toBeHidden()
  await expect(async () => {
    await rows.first().scrollIntoViewIfNeeded()
    await rows.last().scrollIntoViewIfNeeded()
    expect(await rows.count()).toBeGreaterThan(10)
  }).toPass()

  await page.getByRole('tab', { name: 'Сервис и покупатели' }).click()
  await expect(page).toHaveURL('/lessons/category/2')
  await expect(lesson(page, 'Трудный покупатель')).toBeVisible()

  await page.locator('.qv-swipe').evaluate((track) => {
    track.dispatchEvent(new Event('touchstart'))
    track.scrollTo({ left: track.clientWidth * 3, behavior: 'smooth' })
  })
  await expect(page.getByRole('tab', { name: 'Товар: текстиль, свет, посуда' })).toHaveAttribute(
    'aria-selected',
    'true',
  )
  await expect(page).toHaveURL('/lessons/category/3')

  await page.goto('/lessons/category/5')
  await expect(lesson(page, 'Обратная связь, которую слышат')).toBeVisible()
})

test('a refused like is reverted; "back" restores the position in the list', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/lessons')
  const far = lesson(page, 'Как провести планёрку за десять минут')
  await far.scrollIntoViewIfNeeded()
  const place = await far.boundingBox()
  await far.click()
  await expect(page.getByRole('heading', { level: 1, name: /планёрку/ })).toBeVisible()

  const like = page.getByRole('button', { name: /^Понравилось/ })
  // The likes are only in the lesson's own answer.
  await expect(like).not.toHaveText('0')
  const before = await like.textContent()
  portal.fail('POST /api/v1/lesson/*/vote', 403, { message: 'Нельзя' })
  await like.click()
  await expect(page.getByText('Нельзя')).toBeVisible()
  await expect(like).toHaveText(before!)
  await expect(like).toHaveAttribute('aria-pressed', 'false')

  await page.goBack()
  const isInPlace = () =>
    expect.poll(async () => (await far.boundingBox())?.y).toBeCloseTo(place!.y, -1)
  await isInPlace()

  // Each tab has its own position.
  const tabs = page.getByRole('tab')
  await tabs.nth(1).click()
  await page.locator('article:not([inert] *)').first().click()
  await expect(page).toHaveURL(/\/lesson\//)
  await page.goBack()
  await tabs.first().click()
  await isInPlace()
})

test('a lesson keeps its like offline; another one loads after going online and earns points', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  portal.world.lessons.find(({ title }) => title === 'Полка за три секунды')!.score = 25
  await open(page, signIn, '/lessons')
  await lesson(page, 'Как рассказать о товаре').click()
  // A double tap saves it once.
  await page.getByRole('button', { name: 'Сохранённое' }).dblclick()
  await expect(page.getByText('Урок сохранён')).toBeVisible()

  await setOnline(false)
  const like = page.getByRole('button', { name: /^Понравилось/ })
  await like.click()
  await page.goBack()
  await lesson(page, 'Как рассказать о товаре').click()
  await expect(like).toHaveAttribute('aria-pressed', 'true')

  await page.goBack()
  await lesson(page, 'Полка за три секунды').click()
  await expect(page.getByText('Попробуйте позже')).toBeVisible()
  await setOnline(true)
  // The portal may send only the status of an answer.
  const verdict = { data: { status: 'fail' } }
  const restore = portal.fail('POST /api/v1/lesson/*/verification', 200, verdict)
  await page.getByText('С цены и скидки').click()
  await page.getByRole('button', { name: 'Ответить' }).click()
  await expect(page.getByText('ответ неверный')).toBeVisible()
  restore()
  await page.getByRole('button', { name: 'Ответить снова' }).click()
  await page.getByText('С вопроса, для какого дома вещь').click()
  await page.getByRole('button', { name: 'Ответить' }).click()
  await expect(page.getByText('Урок пройден!')).toBeVisible()
  await expect(page.getByText('Правильный ответ!')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: 'Меню' }).last().click()
  await expect(page.getByRole('navigation').getByText('1 265')).toBeVisible()
})

test('after a new sign-in the saved lessons load, without an empty list before', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  await open(page, signIn, '/lessons')
  await lesson(page, 'Как рассказать о товаре').click()
  await page.getByRole('button', { name: 'Сохранённое' }).click()
  await expect.poll(() => portal.world.saved.size).toBe(1)
  await page.goBack()
  await choose(page, 'Выйти')
  const answer = portal.delay('POST /api/v1/favorite', 30_000)
  await signIn()
  await choose(page, 'Сохранённое')
  await answer.received
  await expect(page.getByRole('heading', { level: 1, name: 'Сохранённое' })).toBeVisible()
  await expect(page.getByText('Вы пока ничего')).toBeHidden()
  answer()
  const saved = page.getByRole('link', { name: 'Как рассказать о товаре' })
  await expect(saved).toBeVisible()

  // A lesson that is removed offline leaves the list at once, and returns when it is saved again.
  await setOnline(false)
  for (const isSaved of [false, true]) {
    if (isSaved) await page.goForward()
    else await saved.click()
    await page.getByRole('button', { name: 'Сохранённое' }).click()
    await page.goBack()
    await expect(isSaved ? saved : page.getByText('Вы пока ничего')).toBeVisible()
  }
})

test('a saved lesson opens offline after a restart; an answer to its question waits for the network', async ({
  page,
  signIn,
  setOnline,
  portal,
}) => {
  await open(page, signIn, '/lessons')
  await lesson(page, 'Как рассказать о товаре').click()
  await page.getByRole('button', { name: 'Сохранённое' }).click()
  await expect(page.getByText('Урок сохранён')).toBeVisible()

  await setOnline(false)
  await page.reload()
  await expect(page.getByText('Нет соединения с интернетом')).toBeVisible()
  await expect(page.getByText('Покупатель редко приходит за предметом')).toBeVisible()
  const answer = async () => {
    await page.getByText('С вопроса, для какого дома вещь').click()
    await page.getByRole('button', { name: 'Ответить' }).click()
    await expect(page.getByText(/Данные отправятся позже/).first()).toBeVisible()
  }
  await answer()
  // The lesson has a new question meanwhile: the answer isn't sent.
  const [{ question, passed }] = portal.world.lessons as [(typeof portal.world.lessons)[0]]
  question!.text = 'С чего начать разговор?'
  await setOnline(true)
  await expect(page.getByText(/Контрольный вопрос сменился/)).toBeVisible()
  expect(passed.size).toBe(0)
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByText('С чего начать разговор?')).toBeVisible()

  await setOnline(false)
  await answer()
  // The saved lesson is marked as completed, although its page is closed when the answer is sent.
  await page.getByRole('button', { name: 'Назад' }).click()
  await page.getByRole('button', { name: 'Меню' }).last().click()
  await page.getByRole('navigation').getByRole('link', { name: 'Сохранённое' }).click()
  await expect(page).toHaveURL('/saved')
  await setOnline(true)
  await expect.poll(() => passed.size).toBe(1)
  await expect(page.getByRole('button', { name: 'Урок Пройдено' })).toBeVisible()

  // At the start the app sends the ids of the saved lessons, so that it doesn't load them again.
  portal.requests.length = 0
  await page.goto('/')
  const body = () =>
    portal.requests.find(({ path }) => path === '/api/v1/favorite')?.body as FormData
  await expect.poll(() => body()?.getAll('cache[]').length).toBe(1)
})

test('a lesson shows the result of its course after the portal’s page is closed', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  const withCourse = portal.world.lessons.find(({ scorm }) => scorm)!
  await open(page, signIn, `/lesson/${withCourse.id}`)
  await page.getByRole('button', { name: 'Начать' }).click()
  withCourse.scorm!.status = 'completed'
  await phone.closeBrowser()
  await expect(page.getByRole('button', { name: 'Пройти ещё раз' })).toBeVisible()
})
