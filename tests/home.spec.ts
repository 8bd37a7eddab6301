import type { Page } from '@playwright/test'
import type { Portal } from '../portal'
import { answered, expect, finger, test, type } from './journey'
import { inBrowser } from './phone'

const like = { name: /^Понравилось: / }
/** Finds a post anywhere, as portals order them differently. */
const post = (page: Page, text: string) => page.locator('.qv-new-posts-card', { hasText: text })

/** Removes the survey's invitation, which would be above everything else. */
const removeInvitation = ({ world }: Portal) => (world.indexHappiness.polls = [])

test('home is shown at once after a start, also offline', async ({
  page,
  signIn,
  setOnline,
  portal,
}) => {
  // Home is open even if the portal closes it.
  const open = ['pulse', 'study', 'lessons', 'news', 'comments'].map((name) => ({ name }))
  const items = [...open, { name: 'dashboard', disabled: true }]
  portal.fail('GET /api/v1/modules', 200, { items })
  await page.goto('/')
  await signIn()
  const heading = page.getByRole('heading', { name: 'Новые комментарии' })
  // The heading is there before the comments.
  await expect(page.locator('section', { has: heading }).locator('article').first()).toBeVisible()
  await expect(page.getByText('Смена закончилась')).toBeVisible()

  await setOnline(false)
  const files: string[] = []
  page.on('request', (request) => {
    // The old page may still load files for later.
    if (request.resourceType() === 'document') files.length = 0
    if (request.url().includes('/assets/')) files.push(request.url())
  })
  await page.reload()
  await expect(page.getByText('Смена закончилась')).toBeVisible()
  await expect(page.getByText('Действия при пожаре')).toBeVisible()
  await expect(heading).toBeAttached()
  // No file is loaded twice.
  expect(files).toEqual([...new Set(files)])
  const heart = post(page, 'Смена закончилась').getByRole('button', like)
  await heart.click()
  // The like waits for the network.
  await expect(heart).toHaveAccessibleName(/6$/)

  const liked = answered(page, /\/vote$/)
  await setOnline(true)
  await liked
  // Missing pictures load when the network is back.
  const banner = page.locator('.qv-slide-banners img').first()
  await expect.poll(() => banner.evaluate((img: HTMLImageElement) => img.naturalWidth)).not.toBe(0)

  // A failed update doesn't remove anything.
  const restore = portal.disconnect('GET /api/v1/dashboard_new')
  await page.reload()
  await expect(page.getByText('Не удалось загрузить данные')).toBeVisible()
  await expect(page.getByText('Смена закончилась')).toBeVisible()
  restore()

  portal.delay('GET /api/v1/dashboard_new', 20_000)
  await page.reload()
  await expect(page.getByText('Смена закончилась')).toBeVisible()
})

test('there are no links to closed modules', async ({ page, signIn, portal }) => {
  portal.world.settings.closedModules = ['pulse', 'lessons', 'events', 'library']
  await page.goto('/')
  await signIn()
  const posts = page.locator('section', { has: page.getByRole('heading', { name: 'Новые посты' }) })
  await expect(posts.getByRole('button', { name: 'Перейти в сообщества' })).toBeVisible()
  await expect(page.getByText('Смена закончилась')).toHaveCount(0)
  await page.getByRole('button', { name: 'Быстрые ссылки' }).click()
  await expect(page.getByRole('button', { name: 'Курс для новичков' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'График инвентаризаций' })).toHaveCount(0)
  // A library document isn't affected, as it opens on the portal.
  await expect(page.getByRole('button', { name: 'Стандарты выкладки' })).toBeVisible()

  portal.world.settings.closedModules = ['pulse', 'community', 'news', 'discuss']
  await page.goto('/profile/user/2/posts')
  await expect(page.getByText('Постов пока нет')).toBeVisible()
})

test('refused likes are reverted; late answers don’t change the tab', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  const posts = page.locator('section', { has: page.getByRole('heading', { name: 'Новые посты' }) })
  const heart = post(page, 'Смена закончилась').getByRole('button', like)
  await expect(heart).toHaveAccessibleName(/5$/)
  const restore = portal.fail('POST /api/v1/vote', 400)
  await heart.click()
  await expect(page.getByRole('alertdialog')).toHaveCount(1)
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(heart).toHaveAccessibleName(/5$/)
  restore()
  await heart.click()
  await expect(heart).toHaveAccessibleName(/6$/)

  await posts.getByRole('tab', { name: /Сообщества/ }).click()
  await expect(posts.getByText('Что читаем в январе')).toBeAttached()
  await expect(posts.getByRole('button', { name: 'Перейти в сообщества' })).toBeVisible()
  const reconnect = portal.disconnect('GET /api/v1/dashboard/post/pulse')
  await posts.getByRole('tab', { name: /Пульс/ }).click()
  await expect(page.getByText('Не удалось загрузить данные')).toBeVisible()
  reconnect()
  await expect(page.getByText('Не удалось загрузить данные')).toBeHidden()
  portal.fail('GET /api/v1/dashboard/post/pulse', 500)
  await posts.getByRole('tab', { name: /Пульс/ }).click()
  await expect(page.getByText('Не удалось загрузить данные')).toBeVisible()
  await expect(posts.getByRole('tab', { name: /Сообщества/ })).toHaveAttribute(
    'aria-selected',
    'true',
  )
  await expect(posts.getByText('Что читаем в январе')).toBeAttached()

  await page.getByRole('button', { name: '+2 комментария' }).click()
  await page.getByText('Есть ли такой же урок').click()
  await expect(page.getByRole('heading', { name: 'Текстиль: состав' })).toBeVisible()
})

test('the portal’s custom script runs while home is open', async ({ page, signIn, portal }) => {
  const { buffer: bytes } = new TextEncoder().encode('window.name = "its own"')
  portal.world.files.push({ id: 1, name: 'own.js', type: 'text/javascript', bytes })
  portal.world.settings.mobileScripts = '<script src="/api/v1/image/1/own.js"></script>'
  await page.goto('/')
  await signIn()
  await expect.poll(() => page.evaluate(() => window.name)).toBe('its own')
  await page.getByRole('link', { name: /^Уведомления/ }).click()
  await expect(page).toHaveURL(/notifications/)
  await expect(page.locator('[data-custom-script]')).toHaveCount(0)
})

test('"back" restores home as it was left', async ({ page, signIn, phone }) => {
  await page.goto('/')
  await signIn()
  const tab = page.getByRole('tab', { name: /Сообщества/ })
  await tab.click()
  const secondBlog = page
    .getByRole('region', { name: 'Блоги' })
    .getByRole('button', { name: /2 из/ })
  await secondBlog.click()
  await expect(secondBlog).toHaveAttribute('aria-current', 'true')
  const secondBanner = page.locator('.qv-slide-banners').getByRole('button', { name: /2 из/ })
  await secondBanner.click()
  await expect(secondBanner).toHaveAttribute('aria-current', 'true')
  await page.getByRole('button', { name: /^\+2 комм/ }).click()
  const comment = page.getByText('Есть ли такой же урок')
  await comment.scrollIntoViewIfNeeded()
  const place = await comment.boundingBox()
  await page.getByRole('link', { name: /^Уведомления/ }).click()
  await expect(page).toHaveURL(/notifications/)
  await phone.pressBack()
  await expect.poll(() => comment.boundingBox()).toEqual(place)
  // The portal's late answer changes neither tab nor position.
  await page.waitForLoadState('networkidle')
  await expect(tab).toHaveAttribute('aria-selected', 'true')
  await expect(secondBlog).toHaveAttribute('aria-current', 'true')
  await expect(secondBanner).toHaveAttribute('aria-current', 'true')
  expect(await comment.boundingBox()).toEqual(place)
})

test('a post that the user has deleted disappears from home, also after a quick return', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  const { blogs, pulse } = portal.world
  blogs.posts = blogs.posts.filter(({ id }) => id === 499)
  pulse.posts.find(({ id }) => id === 40)!.authorId = 1
  await page.goto('/')
  await signIn()
  const posts = ['Пять вопросов, которые продают лучше скидки', 'Смена закончилась']
  for (const [i, path] of ['/blogs/499', '/pulse/40'].entries()) {
    const post = page.getByRole('link', { name: posts[i] })
    await post.click()
    await expect(page).toHaveURL(path)
    const menu = page.getByRole('button', { name: 'Действия с постом' })
    await expect(menu).toHaveCount(1)
    await menu.click()
    await page.getByRole('button', { name: 'Удалить' }).click()
    if (i === 0)
      await page.getByRole('alertdialog').getByRole('button', { name: 'Удалить' }).click()
    await expect(page.getByText('Пост удалён').first()).toBeVisible()
    await phone.pressBack()
    await expect(page).toHaveURL('/')
    await expect(page.getByRole('heading', { name: 'Новые посты' })).toBeVisible()
    await expect(post).toHaveCount(0)
  }
  await expect(page.getByRole('heading', { name: 'Блоги' })).toHaveCount(0)
})

test('home is updated when the app returns after hours', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await page.clock.install({ time: new Date('2026-03-05T08:00:00+03:00') })
  await page.goto('/')
  await signIn()
  const bell = (count: number) => page.getByRole('link', { name: `Уведомления: ${count}` })
  const news = page.getByRole('heading', { name: 'Новости' })
  const messenger = page.getByRole('button', { name: /^Коннект/ })
  await expect(bell(5)).toBeVisible()
  await expect(page.getByText('Смена закончилась')).toBeVisible()
  await expect(news).toBeVisible()
  await expect(messenger).toBeVisible()
  await phone.foreground(false)
  const pagination = { currentPage: 1, totalPages: 1, totalRecords: 12 }
  portal.fail('GET /api/v1/notice', 200, { items: [], pagination })
  portal.fail('GET /api/v1/dashboard/news', 200, { data: { news: [] } })
  // The first requests may still fail.
  portal.fail('GET /api/v1/messenger', 502)
  await page.clock.fastForward('09:00:00')
  await phone.foreground(true)
  await expect(bell(12)).toBeVisible()
  await expect(news).toBeHidden()
  await expect(messenger).toBeVisible()
})

test('a post doesn’t show the last author’s picture while its own loads', async ({
  page,
  signIn,
  portal,
}) => {
  await page.goto('/')
  await signIn()
  const card = page.locator('.qv-new-posts-card').first()
  const face = card.locator('.face')
  const name = card.locator('strong').first()
  const author = await name.innerText()
  const photo = face.locator('img')
  await expect.poll(() => photo.evaluate((one: HTMLImageElement) => one.naturalWidth)).not.toBe(0)
  const former = await face.screenshot()
  portal.delay('GET /picture/*', 20_000)
  await page.getByRole('tab', { name: /Сообщества/ }).click()
  await expect(name).not.toHaveText(author)
  expect(former.equals(await face.screenshot())).toBe(false)
})

test('a late invitation waits for the next visit, so that nothing moves', async ({
  page,
  signIn,
  portal,
}) => {
  const answer = portal.delay('GET /api/v1/index/happiness/*', 30_000)
  await page.goto('/')
  await signIn()
  const comments = page.getByRole('heading', { name: 'Новые комментарии' })
  const place = async () => (await comments.boundingBox())!.y
  await expect(comments).toBeVisible()
  const before = await place()
  const loaded = answered(page, /happiness\/poll/)
  answer()
  await loaded
  await page.waitForTimeout(500)
  expect(await place()).toBe(before)
  const invitation = page.getByRole('button', { name: 'Пройти опрос' })
  await expect(invitation).toBeHidden()
  await page.getByRole('link', { name: /^Уведомления/ }).click()
  await expect(page).toHaveURL('/notifications')
  await page.goBack()
  await expect(invitation).toBeVisible()
})

test('new cards replace old ones without a gap', async ({ page, signIn, portal }) => {
  removeInvitation(portal)
  portal.delay('GET /api/v1/modules', 1500)
  await page.goto('/')
  // Records in each frame: the visible first post, the position of the posts and the number of comment
  // cards.
  const seen = await page.evaluateHandle(() => {
    const seen = {
      posts: new Set<string>(),
      places: new Set<number>(),
      comments: new Set<number>(),
    }
    const check = () => {
      const track = document.querySelector('.qv-new-posts-card')?.closest<HTMLElement>('.track')
      if (track) seen.places.add(track.offsetTop)
      const name = track?.querySelector('strong')?.textContent
      if (name && track.scrollLeft === 0) seen.posts.add(name)
      const comments = document.querySelector('.qv-widgets-wrapper:last-child')
      if (comments) seen.comments.add(comments.querySelectorAll('article, .card-skeleton').length)
      requestAnimationFrame(check)
    }
    check()
    return seen
  })
  await signIn()
  await expect(page.getByText('Светильник жив, мы проверили')).toBeVisible()
  await expect(page.getByText('Быстрые ссылки')).toBeVisible()
  await expect.poll(() => seen.evaluate(({ comments }) => [...comments])).toEqual([3])
  await expect.poll(() => seen.evaluate(({ places }) => [...places])).toHaveLength(1)

  const posts = page.locator('section', { has: page.getByRole('heading', { name: 'Новые посты' }) })
  await posts.getByRole('button', { name: '2 из 3' }).click()
  await expect(posts.getByText('Новая витрина')).toBeInViewport({ ratio: 1 })
  const answer = portal.delay('GET /api/v1/dashboard/post/community', 20_000)
  await posts.getByRole('tab', { name: /Сообщества/ }).click()
  await seen.evaluate(({ posts }) => posts.clear())
  answer()
  await expect(posts.getByText('Что читаем в январе')).toBeAttached()
  const first = await posts.locator('.qv-new-posts-card strong').first().innerText()
  await expect.poll(() => seen.evaluate(({ posts }) => [...posts])).toEqual([first])

  await posts.getByRole('tab', { name: /Пульс/ }).click()
  await posts
    .locator('.qv-new-posts-card', { hasText: 'Новая витрина' })
    .getByRole('button', { name: /^Комментарии/ })
    .click()
  const comments = page.getByRole('dialog')
  await comments.getByRole('textbox').click()
  await type(comments.getByRole('textbox'), 'Красота')
  await comments.getByRole('button', { name: 'Отправить' }).click()
  await expect(comments.getByRole('article').first()).toContainText('Красота')
  const { threads } = portal.world.comments
  await expect.poll(() => threads.get('pulse/pulse/41')?.[0]?.text).toContain('Красота')
})

test('a tap opens the card under the finger, and a second tap nothing else', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  removeInvitation(portal)
  await page.goto('/')
  await signIn()
  const comments = page.locator('section', {
    has: page.getByRole('heading', { name: 'Новые комментарии' }),
  })
  await expect(comments.getByRole('button', { name: /^\+2/ })).toBeVisible()

  // Taps with given times, as two quick taps on neighbours could count as a double tap.
  const posts = page.locator('section', { has: page.getByRole('heading', { name: 'Новые посты' }) })
  const tap = await finger(page)
  for (const [i, name] of ['2 из 3', '3 из 3'].entries()) {
    const dot = (await posts.getByRole('button', { name }).boundingBox())!
    await tap(dot.x + 14 - 4 * i, dot.y + dot.height / 2, i * 0.2)
  }
  await expect(posts.getByText('Новая витрина')).not.toBeInViewport()
  await expect(posts.locator('.qv-new-posts-card').nth(2)).toBeInViewport({ ratio: 1 })

  await comments.getByRole('button', { name: /^\+2/ }).scrollIntoViewIfNeeded()
  const answer = portal.delay('GET /api/v1/dashboard/comments/*', 20_000)
  await comments.getByRole('tab', { name: 'Пульс' }).tap()
  const second = comments.locator('article').nth(1)
  const { x, y, width, height } = (await second.getByRole('link').last().boundingBox())!
  // With the mouse, as on a busy machine a touch could become a long press.
  await page.mouse.move(x + width / 2, y + height / 2)
  await page.mouse.down()
  const loaded = answered(page, /dashboard\/comments/)
  answer()
  await loaded
  await page.mouse.up()
  // The comment under the pointer belongs to news.
  await expect(page).toHaveURL(/\/news\/\d+$/)
  await expect(page.getByRole('dialog')).toBeVisible()
  await phone.pressBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await phone.pressBack()
  await expect(page).toHaveURL('/')

  await page.locator('.qv-new-posts-card .text').first().dblclick()
  await expect(page).toHaveURL(/\/pulse\/\d+$/)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await phone.pressBack()
  await expect(page).toHaveURL('/')
})

test('home and the menu have all texts before those of other modules load; pages wait for theirs', async ({
  page,
  signIn,
  portal,
}) => {
  removeInvitation(portal)
  /** All visible text without relative times, which change. */
  const words = () =>
    page.locator('ion-app').evaluate((app) => {
      const named = [...app.querySelectorAll('[aria-label]')].map((part) => part.ariaLabel ?? '')
      const all = [...(app as HTMLElement).innerText.split('\n'), ...named]
      return all.filter((word) => word && !word.includes('назад'))
    })
  const openMenu = async () => {
    await expect(page.getByText('Планёрка стоя')).toBeVisible()
    await page.getByRole('button', { name: 'Меню' }).first().click()
    await expect(page.getByRole('link', { name: 'Уроки' })).toBeInViewport()
  }
  let release = () => {}
  const released = new Promise<void>((go) => (release = go))
  await page.route(/\/ru-others-[^/]*\.js$/, async (route) => {
    await released
    await route.continue()
  })
  await page.goto('/')
  await signIn()
  await openMenu()
  const early = await words()
  await page.getByRole('link', { name: 'Чек-листы' }).click()
  await expect(page).toHaveURL('/')
  release()
  await expect(page.getByRole('heading', { level: 1, name: 'Чек-листы' })).toBeVisible()

  await page.goto('/')
  await openMenu()
  expect(early).toEqual(expect.arrayContaining(await words()))
})

test('the first page waits for its styles, also if they load late or fail at first', async ({
  page,
}) => {
  await page.addInitScript(() => {
    new MutationObserver((_, observer) => {
      const app = document.querySelector('#app > *')
      if (!app) return
      observer.disconnect()
      const isStyled = getComputedStyle(app).getPropertyValue('--qv-touch') !== ''
      document.documentElement.dataset.drawn = isStyled ? 'with its styles' : 'without them'
    }).observe(document, { childList: true, subtree: true })
  })
  let attempts = 0
  await page.route(/\/index-[^/]*\.css/, async (route) => {
    if (attempts++ === 0) return route.abort('connectionfailed')
    await new Promise((go) => setTimeout(go, 1000))
    return route.continue()
  })
  await page.goto('/login')
  await expect(page.locator('html')).toHaveAttribute('data-drawn', 'with its styles')
})

for (const file of ['index', 'vue'])
  test(`the app starts although its ${file} file failed to load at first`, async ({ page }) => {
    let attempts = 0
    await page.route(new RegExp(`/${file}-[^/]*\\.js$`), (route) =>
      attempts++ ? route.continue() : route.abort('connectionfailed'),
    )
    await page.goto('/')
    await expect(page.getByRole('button', { name: 'Войти' })).toBeVisible()
  })

test('home loads although its code failed to load at first', async ({ page, signIn }) => {
  await inBrowser(page)
  let attempts = 0
  await page.route(/\/home-[\w-]{8}\.js$/, (route) =>
    attempts++ ? route.continue() : route.abort('connectionfailed'),
  )
  await page.goto('/')
  await signIn()
  await expect(page.getByText('Быстрые ссылки')).toBeVisible()
  expect(attempts).toBeGreaterThan(1)

  // After a sign-in home's code is requested before the app runs, and the widgets below after the first screen.
  attempts = 0
  let below = 0
  await page.route(/\/below-home-[^/]*\.js$/, (route) =>
    below++ ? route.continue() : route.abort('connectionfailed'),
  )
  await page.reload()
  await expect(page.getByText('Быстрые ссылки')).toBeVisible()
  expect(attempts).toBeGreaterThan(1)
  await expect(page.getByRole('heading', { name: 'Новые комментарии' })).toBeAttached()
  expect(below).toBeGreaterThan(1)

  // The browser has cached the page, but its files were replaced by a new release.
  let starts = 0
  await page.route('/', (route) => {
    starts++
    return route.continue()
  })
  await page.route(/\/home-[^/]*\.css/, (route) =>
    starts > 1 ? route.continue() : route.fulfill({ status: 404, body: '' }),
  )
  await page.reload()
  await expect(page.getByText('Быстрые ссылки')).toBeVisible()
  expect(starts).toBe(2)
})
