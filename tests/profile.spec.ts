import { expect, open, readTo, test } from './journey'

test('own profile: a status, and photos whose deletion is undone or refused', async ({
  page,
  signIn,
  portal,
}) => {
  const me = portal.world.people[0]!
  await open(page, signIn, '/profile/me')
  await page.getByRole('button', { name: 'Установить статус' }).click()
  // The status is saved, but the answer is lost.
  const answer = portal.loseAnswer('POST /api/v1/user/status/update')
  await page.getByRole('dialog').getByRole('button', { name: 'На обучении' }).click()
  await expect(page.getByText('Статус установлен')).toBeVisible()
  answer()
  await page.getByRole('button', { name: 'На обучении' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Убрать статус' }).click()
  await expect(page.getByRole('button', { name: 'Установить статус' })).toBeVisible()
  // The page shows it before the portal has saved it.
  await expect.poll(() => me.statusId).toBeNull()

  const face = page.getByRole('button', { name: 'Посмотреть фото' }).locator('img[src*="/face/1"]')
  await expect(face).toBeVisible()
  const remove = async () => {
    await page.getByRole('button', { name: 'Посмотреть фото' }).click()
    await page.getByRole('button', { name: 'Действия с фото' }).click()
    await page.getByRole('button', { name: 'Удалить фото' }).click()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Удалить' }).click()
    await expect(page.getByText('Фото удалено')).toBeVisible()
    await expect(face).toHaveCount(0)
  }
  const sentRequests = () =>
    portal.requests.filter(({ path }) => path === '/api/v1/user/avatar/delete')
  await remove()
  await page.getByRole('button', { name: 'Отменить' }).click()
  await expect(face).toBeVisible()
  expect(sentRequests()).toHaveLength(0)

  const restore = portal.fail('POST /api/v1/user/avatar/delete', 403, { message: 'Нельзя' })
  await remove()
  await expect(page.getByText('Нельзя')).toBeVisible({ timeout: 10_000 })
  await expect(face).toBeVisible()
  restore()

  // The other photo becomes the avatar.
  await page.getByRole('button', { name: 'Посмотреть фото' }).click()
  await expect(page.getByText(/^1 \/ \d$/)).toBeVisible()
  await page.keyboard.press('ArrowRight')
  await expect(page.getByText(/^2 \/ \d$/)).toBeVisible()
  await page.getByRole('button', { name: 'Действия с фото' }).click()
  // The photo is saved, but the answer is lost.
  portal.loseAnswer('POST /api/v1/user/avatar/*')
  await page.getByRole('button', { name: 'Установить это фото' }).click()
  await expect(page.getByText('Фото установлено')).toBeVisible()
  expect(me.avatarId).toBe(11)
  await expect(face).toHaveCount(0)
})

test('a colleague can be followed; "back" skips visited followers; the own id opens the own profile', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/profile/user/5')
  const posted = () =>
    portal.requests.filter(({ path }) => path === '/api/v1/user/5/subscribe').at(-1)!
      .body as FormData
  const choose = async (...names: string[]) => {
    await page.getByRole('button', { name: /^(Подписаться|Вы подписаны)/ }).click()
    const sheet = page.getByRole('dialog')
    for (const name of names) await sheet.getByRole('button', { name }).click()
    await sheet.getByRole('button', { name: 'Применить' }).click()
    await expect(sheet).toHaveCount(0)
  }
  await choose('Блоги', 'Пульс', 'Новости', 'Сообщества')
  await expect(page.getByRole('button', { name: 'Вы подписаны · 4' })).toBeVisible()
  expect([...posted()]).toEqual([['types[0]', 'all']])
  await choose('Всё')
  await expect(page.getByRole('button', { name: 'Подписаться' })).toBeVisible()
  expect([...posted()]).toEqual([])

  await page.getByRole('button', { name: /Подписчик/ }).click()
  await page.getByRole('dialog').getByRole('link').last().click()
  await expect(page).toHaveURL(/urlMethod=replace/)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.goBack()
  await expect(page).toHaveURL('/profile/user/5')

  await page.goto('/profile/user/1/posts')
  await expect(page).toHaveURL('/profile/me/posts')
})

test('posts by kind and order; a like is still there after "back"', async ({
  page,
  signIn,
  portal,
}) => {
  // The profile doesn’t wait for a status that never comes.
  portal.delay('GET /api/v1/user/5/status', 60_000)
  await open(page, signIn, '/profile/user/5')
  await page.getByRole('link', { name: 'Посты' }).click()
  const title = 'Покупатель, который вернулся с пирогом'
  // Not the posts with the same title and a number.
  const card = await readTo(page.getByRole('article'), new RegExp(`${title}(?!\\. Часть)`))
  await expect(card.getByRole('button', { name: 'Действия с постом' })).toHaveCount(0)
  const like = card.getByRole('button', { name: 'Понравилось' })
  const wasLiked = await like.getAttribute('aria-pressed')
  await like.click()
  await expect(like).not.toHaveAttribute('aria-pressed', wasLiked!)
  const restore = portal.delay('GET /api/v1/user/5/posts/blog', 60_000)
  await card.getByRole('link', { name: title }).click()
  await expect(page).toHaveURL('/blogs/500')
  await page.goBack()
  await expect(like).not.toHaveAttribute('aria-pressed', wasLiked!)
  restore()

  for (const direction of ['ASC', 'DESC']) {
    await page.getByRole('button', { name: 'Сортировка' }).click()
    await page.getByRole('dialog').getByRole('button', { name: 'По просмотрам' }).click()
    await expect
      .poll(() => {
        const request = portal.requests.filter(({ path }) => path.endsWith('/posts/blog')).at(-1)!
        return [request.query.get('sort'), request.query.get('direction')]
      })
      .toEqual(['views', direction])
  }
  // A refused kind leaves the others open.
  portal.fail('GET /api/v1/user/5/posts/pulse', 403)
  await page.getByRole('tab', { name: 'Пульс' }).click()
  await expect(page.getByText('Нет доступа')).toBeVisible()
  await page.getByRole('tab', { name: 'Новости' }).click()
  await expect(page).toHaveURL(/category=news/)
  await readTo(page.getByRole('article'), 'Корпоративная медицина')
})

test('posts are loaded page by page, also if the code of their cards loads late', async ({
  page,
  signIn,
  portal,
}) => {
  await open(page, signIn, '/profile/user/2/posts')
  let count = 0
  await page.route(/QvPulseCard/, async (route) => {
    await new Promise((go) => setTimeout(go, 1000))
    count = portal.requests.filter(({ path }) => path.endsWith('/posts/pulse')).length
    await route.continue()
  })
  await page.getByRole('tab', { name: 'Пульс' }).click()
  await expect(page.locator('.qv-pulse-card').first()).toBeVisible()
  expect(count).toBe(1)
})

test('pictures and failed pages load when the network is back', async ({
  page,
  signIn,
  portal,
  phone,
  setOnline,
}) => {
  const restore = portal.disconnect('GET /picture/*')
  await open(page, signIn, '/profile/me')
  // Wallpaper, avatar and badges, and the logo in the menu.
  const pictures = page.locator('.person-head img, ion-menu .logo img')
  const drawn = () =>
    pictures.evaluateAll((all) => all.map((one) => (one as HTMLImageElement).naturalWidth > 0))
  const status = page.getByRole('button', { name: 'Установить статус' })
  await expect(status).toBeVisible()
  await setOnline(false)
  await status.click()
  const failure = page.getByText('Попробуйте позже')
  await expect(failure).toBeVisible()
  await expect.poll(drawn).toEqual([false, false, false, false, false, false])

  // A person who wasn't loaded before can't be shown offline.
  await phone.tapPush({ event: 'new_subscriber', data: JSON.stringify({ subscriberId: 5 }) })
  await expect(page.getByRole('heading', { name: 'Нет соединения' })).toBeVisible()
  await phone.pressBack()

  restore()
  await setOnline(true)
  await status.click()
  await expect(failure).toBeHidden({ timeout: 1000 })
  await expect.poll(drawn).toEqual([true, true, true, true, true, true])
})
