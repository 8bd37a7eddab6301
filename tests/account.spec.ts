import type { Page } from '@playwright/test'
import { signIns } from '../portal/world'
import { answered, expect, test, type } from './journey'

/** Serves the build for several portals, in which the user enters the portal's address. */
async function withoutFixedPortal(page: Page) {
  await page.route('**/assets/index-*.js', async (route) => {
    const script = await (await fetch(route.request().url())).text()
    const body = script.replaceAll(/(["'`])localhost:8200\1/g, '""')
    await route.fulfill({ contentType: 'text/javascript', body })
  })
}

test('the third wrong password shows a warning, the fifth locks the account, also after a reload', async ({
  page,
  signIn,
  portal,
}) => {
  const wrongPassword = { ...signIns.employee, password: 'guess' }
  await page.goto('/login')
  await signIn(wrongPassword)
  await expect(page.getByText('Осталось: 4 попытки')).toBeVisible()
  for (const attempts of ['3 попытки', '2 попытки', '1 попытка']) {
    await signIn(wrongPassword)
    await expect(page.getByText(`Осталось: ${attempts}, лучше восстановить пароль`)).toBeVisible()
  }
  await signIn(wrongPassword)
  await expect(page.getByRole('button', { name: 'Войти снова через' })).toBeDisabled()
  await page.reload()
  await expect(page.getByRole('button', { name: 'Войти снова через' })).toBeDisabled()
  await expect(page.getByLabel('Пароль', { exact: true })).toBeDisabled()

  await page.clock.install()
  portal.world.tries.clear()
  await page.clock.runFor(301_000)
  await signIn(signIns.employee)
  await expect(page).toHaveURL('/')
})

test('a lock ends in time after the phone’s clock was corrected', async ({ page, signIn }) => {
  await page.clock.install({ time: Date.now() + 86_400_000 })
  await page.goto('/login')
  await signIn(signIns.locked)
  await expect(page.getByRole('button', { name: 'Войти снова через' })).toBeDisabled()
  await page.clock.setSystemTime(Date.now())
  await page.reload()
  await expect(page.getByRole('button', { name: 'Войти', exact: true })).toBeVisible()
  await expect(page.getByLabel('Пароль', { exact: true })).toBeEnabled()
})

test('a failed sign-in shows an error; the sign-in methods are loaded again', async ({
  page,
  signIn,
  portal,
  setOnline,
}) => {
  const reconnect = portal.disconnect('* /*')
  await page.goto('/login')
  await signIn()
  await expect(page.getByText('Что-то пошло не так. Попробуйте ещё раз')).toBeVisible()
  await setOnline(false)
  reconnect()
  await setOnline(true)
  await expect(page.getByRole('heading', { name: 'Добро пожаловать' })).toBeVisible()
  portal.fail('POST /api/v1/login*', 500, { message: 'SQLSTATE[HY000]' }, { times: 1 })
  await signIn()
  await expect(page.getByText('в техподдержку: help@bereg.example')).toBeVisible()
  await signIn()
  await expect(page).toHaveURL('/')
})

test('the code from the e-mail can be typed or pasted; wrong codes are limited', async ({
  page,
  signIn,
  portal,
}) => {
  const cells = page.getByRole('group').getByRole('textbox')
  const approve = page.getByRole('button', { name: 'Подтвердить' })
  const code = () => portal.world.mails.at(-1)!.text
  const typed = () =>
    cells.evaluateAll((all) => all.map((cell) => (cell as HTMLInputElement).value))
  const paste = (text: string) =>
    cells.first().evaluate((cell, text) => {
      const clipboardData = new DataTransfer()
      clipboardData.setData('text', text)
      cell.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }))
    }, text)

  await page.goto('/login')
  await signIn(signIns.secondFactor)
  await expect(page.getByText('vetrov@bereg.example')).toBeVisible()
  await type(cells.first(), '1x23')
  await page.keyboard.press('Backspace')
  await page.keyboard.press('Backspace')
  await expect.poll(typed).toEqual(['1', '2', '', '', '', ''])
  await expect(approve).toBeDisabled()
  await type(page.locator(':focus'), '0000')
  await expect.poll(typed).toEqual(['1', '2', '0', '0', '0', '0'])
  await approve.click()
  await expect(page.getByRole('alert')).toHaveText(
    'Неверный код. Проверьте письмо и введите код ещё раз',
    { useInnerText: true },
  )
  await expect.poll(typed).toEqual(['', '', '', '', '', ''])

  await paste('12345')
  expect(await typed()).toEqual(['', '', '', '', '', ''])
  await paste(` ${code()}\n`)
  await approve.click()
  await expect(page).toHaveURL('/')

  await page.goto('/logout')
  await page.getByRole('button', { name: 'Выйти' }).click()
  await signIn(signIns.secondFactor)
  for (const wrong of ['000000', '000001', '000002']) {
    await type(cells.first(), wrong)
    await page.keyboard.press('Enter')
  }
  await expect(page.getByRole('alert').filter({ hasText: 'кодов' })).toHaveText(
    'Слишком много неверных кодов. Попробуйте позже',
    { useInnerText: true },
  )
  await expect(page.getByRole('button', { name: 'Войти снова через' })).toBeDisabled()
})

test('a late e-mail can be requested again after a minute, then the support is offered', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  await page.clock.install()
  await page.goto('/login')
  await signIn(signIns.slowMail)
  await expect(page.getByText('Отправить письмо ещё раз через 0')).toBeVisible()
  await page.clock.runFor(61_000)
  await page.getByRole('button', { name: 'Отправить ещё раз' }).click()
  await page.getByRole('link', { name: 'техподдержку' }).click()
  await page.getByLabel('Ваша почта').fill('fomina@bereg.example')
  await page.getByLabel('Сообщение').fill('Код не приходит')
  const sendLetter = async () => {
    await page.getByRole('checkbox').check()
    await page.getByRole('button', { name: 'Отправить' }).click()
  }
  // The app can't find out whether the message has arrived, so it asks the user.
  const restore = portal.loseAnswer('POST /v2/email/send')
  await sendLetter()
  await expect(page.getByText('Возможно, сообщение уже отправлено')).toBeVisible()
  restore()
  await page.reload()
  await expect(page.getByText('Возможно, сообщение уже отправлено')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  await sendLetter()
  await expect(page.getByText('Спасибо за обращение!')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByText('fomina@bereg.example')).toBeVisible()
  const resent = () =>
    portal.requests.filter(({ path }) => path.includes('resendVerificationEmail'))
  await expect.poll(resent).toHaveLength(1)
  await phone.pressBack()
  await expect(page).toHaveURL('/login')
})

test('signing in with a phone number', async ({ page, portal }) => {
  portal.world.settings.loginField = 'mobile'
  portal.fail('GET /country', 200, { country_code: 'KG' })
  const answer = portal.delay('GET /country', 20_000)
  await page.goto('/login')
  const field = page.getByLabel('Мобильный телефон')
  // A chosen country isn't replaced by the guessed one.
  await page.getByRole('button', { name: 'Страна: RU' }).click()
  await expect(page.getByRole('option', { selected: true })).toBeInViewport()
  await page.getByRole('search').getByRole('textbox').fill('Узбекистан')
  await page.getByRole('option', { name: 'Узбекистан +998' }).click()
  const guess = answered(page, /\/country$/)
  answer()
  await guess
  await expect(field).toHaveValue('+998')
  await page.reload()
  await expect(field).toHaveValue('+996')
  await page.getByRole('button', { name: 'Страна: KG' }).click()
  await page.getByRole('search').getByRole('textbox').fill('Россия')
  await page.getByRole('option', { name: 'Россия +7' }).click()
  await expect(field).toHaveValue('+7')
  const { phone } = portal.world.people.find(({ login }) => login === signIns.employee.login)!
  // An invalid number isn't sent.
  await field.fill(phone.slice(0, -1))
  // The error appears after this tap, so that it doesn't move the checkbox away from the finger.
  await page.getByRole('checkbox').check()
  const password = page.getByLabel('Пароль', { exact: true })
  await password.fill(signIns.employee.password)
  await password.press('Enter')
  await expect(field).toBeFocused()
  await expect(field).toHaveAccessibleDescription(/номер/i)
  // The national format, with an 8.
  await field.fill(phone.replace('+7', '8'))
  await page.getByRole('button', { name: 'Войти', exact: true }).click()
  await expect(page).toHaveURL('/')
  const sent = portal.requests.find(({ path }) => path === '/api/v1/login')!.body as FormData
  expect(sent.get('username')).toBe(phone)
})

test('a forgotten password is reset by e-mail; refused passwords and old links', async ({
  page,
  signIn,
  portal,
  phone,
}) => {
  const { login } = signIns.employee
  await page.goto('/login')
  await page.getByRole('link', { name: 'Забыли пароль?' }).click()
  await expect(page.getByRole('heading', { name: 'Восстановление по почте' })).toBeVisible()
  await expect(page.getByLabel('Почта или логин')).toHaveCount(1)
  // Keyboards add a space after a completed word.
  await page.getByLabel('Почта или логин').fill(`${login} `)
  const send = page.getByRole('button', { name: 'Восстановить пароль' })

  const restore = portal.fail('POST /api/v1/login/password_restore', 400, {
    message: 'Нет <b>прав</b>',
  })
  await send.click()
  await expect(page.getByRole('alertdialog')).toHaveCount(1)
  await expect(page.getByText('Нет прав')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  restore()
  const reconnect = portal.disconnect('POST /api/v1/login/password_restore')
  await send.click()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByText('Мы отправили на почту ссылку')).toBeHidden()
  reconnect()
  await send.click()
  await expect(
    page.getByText(`Мы отправили на почту ссылку для смены пароля от аккаунта ${login}.`),
  ).toBeVisible()

  const link = portal.world.mails.at(-1)!.text
  // The link of an earlier e-mail is open when the next one is tapped.
  const links = portal.world.passwordLinks
  links.set('earlier', [...links.values()][0]!)
  await phone.openLink(link.replace(/[^/]+$/, 'earlier'))
  await expect(page).toHaveURL(/earlier/)
  links.delete('earlier')
  await phone.openLink(link)
  await expect(page.getByLabel('Пароль', { exact: true })).toHaveCount(1)
  const save = page.getByRole('button', { name: 'Сменить пароль' })
  const fill = async (password: string) => {
    await page.getByLabel('Пароль', { exact: true }).fill(password)
    await page.getByLabel('Повторите пароль').fill(password)
  }
  await fill('bereg2025')
  await expect(save).toBeDisabled()
  await fill(`Vorontsov2025`)
  await save.click()
  await expect(page.getByText('Пароль не должен содержать логин')).toBeVisible()
  await expect(save).toBeDisabled()
  await fill('Bereg2025')
  const answer = portal.disconnect('POST /api/v1/login/password_update/*')
  await save.click()
  await page.getByRole('button', { name: 'Ok' }).click()
  answer()
  // The password is saved, but the answer is lost.
  portal.loseAnswer('POST /api/v1/login/password_update/*', { times: 1 })
  await save.click()
  await expect(page).toHaveURL('/login')

  await phone.openLink(link)
  await expect(page.getByRole('heading', { name: 'Ссылка больше не действует' })).toBeVisible()
  await page.getByRole('button', { name: 'Назад' }).click()
  await signIn({ login: `${login} `, password: 'Bereg2025' })
  await expect(page).toHaveURL('/')

  // "Back" leaves the app, also after a notification has rebuilt home.
  await phone.tapPush({ url: '/messenger/open' })
  const messenger = page.getByRole('dialog', { name: 'Коннект' })
  await expect(messenger).toBeVisible()
  await phone.pressBack()
  await expect(messenger).toBeHidden()
  await phone.pressBack()
  await expect.poll(() => phone.calls('App.minimizeApp')).toHaveLength(1)
})

test('an expired password must be changed', async ({ page, signIn, phone, portal, setOnline }) => {
  await page.goto('/login')
  await signIn(signIns.oldPassword)
  await expect(page.getByText('Пора сменить пароль')).toBeVisible()
  await phone.pressBack()
  await page.getByRole('button', { name: 'Сменить пароль' }).click()
  await expect(page.getByRole('heading', { name: 'Смена пароля' })).toBeVisible()
  for (const leave of [
    phone.pressBack,
    () => page.getByRole('button', { name: 'Назад' }).click(),
  ]) {
    await leave()
    await expect(
      page.getByText('Чтобы пользоваться приложением, смените пароль').first(),
    ).toBeVisible()
    await expect(page).toHaveURL('/change-password')
  }

  // The page can't be opened by its address.
  await page.goto('/change-password')
  await expect(page).toHaveURL('/settings')
  const change = page.getByRole('dialog').getByRole('button', { name: 'Сменить пароль' })
  await change.click()
  await expect(page.getByLabel('Введите текущий пароль')).toBeVisible()
  await page.goto('/change-password')
  // If the rules can't be read, the field for the current password appears with the refusal.
  const readRules = portal.fail('GET /api/v1/user/password_verification', 500)
  await change.click()
  await page.getByLabel('Введите новый пароль').fill('Bereg2025')
  await page.getByLabel('Повторите пароль').fill('Bereg2025')
  readRules()
  await page.getByRole('button', { name: 'Сохранить пароль' }).click()
  await expect(page.getByText('Текущий пароль указан неверно')).toBeVisible()

  await page.getByLabel('Введите текущий пароль').fill('wrong')
  await expect(page.getByText('Текущий пароль указан неверно')).toBeHidden()
  await page.getByLabel('Повторите пароль').fill('Bereg2025')
  // The field with the error is above the visible part.
  await page.setViewportSize({ width: 360, height: 500 })
  await page.getByRole('button', { name: 'Сохранить пароль' }).click()
  await expect(page.getByText('Текущий пароль указан неверно')).toBeInViewport()
  await page.getByLabel('Введите текущий пароль').fill(signIns.oldPassword.password)
  await page.getByLabel('Повторите пароль').fill('Bereg2025')
  await setOnline(false)
  await page.getByRole('button', { name: 'Сохранить пароль' }).click()
  await expect(page.getByText('Нет соединения с интернетом. Попробуйте позже')).toBeVisible()
  await setOnline(true)
  // The password is saved without an answer: the app must not say that the old one is still valid.
  const restore = portal.loseAnswer('POST /api/v1/user/password_verification')
  await page.getByRole('button', { name: 'Сохранить пароль' }).click()
  await expect(page.getByText('Возможно, новый пароль уже действует')).toBeVisible()
  restore()
  await page.getByRole('button', { name: 'Сохранить пароль' }).click()
  await expect(page.getByText('Пароль изменён')).toBeVisible()
  await page.getByRole('button', { name: 'Вернуться в профиль' }).click()
  await expect(page).toHaveURL('/profile/me')
  await expect(page.getByRole('button', { name: 'Установить статус' })).toBeVisible()
  await expect(page.getByText('Пора сменить пароль')).toBeHidden()
})

test('single sign-on returns with a session, but not with one from a foreign link', async ({
  page,
  portal,
  phone,
}) => {
  portal.world.settings.oauthProvider = { key: 'bereg', name: 'Берег ID', required: true }
  await withoutFixedPortal(page)
  await page.goto('/')
  const address = page.getByLabel('Адрес портала')
  await address.fill('http://localhost:8200/login?from=mail')
  await page.getByRole('button', { name: 'Далее' }).click()
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: 'Войти' }).click()
  await expect.poll(() => phone.calls('Browser.open')).toHaveLength(1)
  const [{ url }] = (await phone.calls('Browser.open')) as [{ url: string }]
  const form = new FormData()
  form.set('login', signIns.employee.login)
  form.set('password', signIns.employee.password)
  const answer = await portal.fetch(new Request(url, { method: 'POST', body: form }))
  const back = answer.headers.get('Location')!
  expect(back).toMatch(/^com\.quorvane\.veltrano:\/\/\/login-oauth-result\?/)

  await phone.openLink(back.replace('localhost', 'elsewhere'))
  await expect(page.getByText('Вы пытаетесь войти на другой портал')).toBeVisible()
  await expect(page).toHaveURL('/platform')
  await address.fill('localhost:8200')
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL(/login/)
  // Without a new sign-in the link is refused, as its author would choose the account.
  await phone.openLink(back)
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  await expect(page).toHaveURL(/login/)
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: 'Войти' }).click()
  await expect.poll(() => phone.calls('Browser.open')).toHaveLength(2)
  await phone.openLink(back)
  await expect(page).toHaveURL('/')
})

test('changing the portal removes everything of the last one', async ({ page, portal }) => {
  await withoutFixedPortal(page)
  portal.world.settings.langs = ['ru', 'en']
  await page.goto('/login')
  await expect(page).toHaveURL('/platform')
  const address = page.getByLabel('Адрес портала')
  const next = page.getByRole('button', { name: 'Далее' })
  await address.fill('портал ёжика')
  await expect(page.getByText('Без специальных символов')).toBeVisible()
  await expect(next).toBeDisabled()
  const restore = portal.fail('GET /api/v1/quorvane/info', 500)
  await address.fill('localhost:8200')
  await next.click()
  await expect(page.getByText('К сожалению, такого портала нет')).toBeVisible()
  await page.getByRole('button', { name: 'Ok' }).click()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  restore()
  // Keyboards add a space after a suggested word.
  await address.fill('localhost:8200 ')
  await next.click()
  await expect(
    page.getByRole('heading', { name: 'Добро пожаловать на «Тёплый берег»' }),
  ).toBeVisible()
  await page.getByRole('button', { name: /^Язык/ }).last().click()
  await page.getByRole('button', { name: 'English' }).click()
  await expect(page.getByRole('heading', { name: 'Welcome to Tyoply Bereg' })).toBeVisible()
  await page.getByRole('button', { name: /^Language/ }).click()
  await page.getByRole('button', { name: 'Русский' }).click()

  await page.getByRole('button', { name: 'Назад' }).click()
  await expect(page).toHaveURL('/platform')
  await page.getByRole('button', { name: /^Язык/ }).last().click()
  await expect(page.getByRole('button', { name: 'Кыргызча' })).toBeVisible()
  await page.keyboard.press('Escape')
  // The portal's language doesn't stay after leaving it.
  Object.assign(portal.world.settings, { langs: ['en'], locale: 'en' })
  await address.fill('http://localhost:8200/news')
  await next.click()
  await page.getByRole('button', { name: 'Back' }).click()
  await expect(page.getByRole('heading', { name: 'Добро пожаловать в Quorvane!' })).toBeVisible()
  const kept = () => page.evaluate(() => atob(localStorage.getItem('quorvane') ?? ''))
  await expect.poll(kept).not.toContain('localhost:8200')
})

test('the administrator signs in by password and changes the portal', async ({
  page,
  portal,
  signIn,
}) => {
  portal.world.settings.oauthProvider = { key: 'bereg', name: 'Берег ID', required: true }
  await page.goto('/login')
  const phrases = ['open sesame', 'QRX helpdesk access']
  page.on('dialog', (dialog) => void dialog.accept(phrases.shift()))
  const lock = page.getByRole('button', { name: 'Введите код доступа к служебному меню' })
  await lock.click()
  await expect(page.getByText('Что-то пошло не так')).toBeVisible()
  await expect(page.getByLabel('Пароль', { exact: true })).toBeHidden()
  await lock.click()
  await expect(page.getByRole('button', { name: 'Войти через Берег ID' })).toBeVisible()
  await signIn()
  await expect(page).toHaveURL('/')
})
