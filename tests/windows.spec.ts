import { choose, expect, open, test } from './journey'

test('a window closes by key, tap and back button, and returns the focus', async ({
  page,
  phone,
}) => {
  await page.goto('/login')
  const language = page.getByRole('button', { name: /^Язык/ })
  const window = page.getByRole('dialog')

  await language.focus()
  await page.keyboard.press('Enter')
  await expect(window).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(window).toBeHidden()
  await expect(language).toBeFocused()

  await language.click()
  await expect(window).toBeVisible()
  await page.mouse.click(195, 60)
  await expect(window).toBeHidden()

  await language.click()
  await expect(window).toBeVisible()
  await phone.pressBack()
  await expect(window).toBeHidden()
  await expect(page).toHaveURL(/\/login/)
})

test('the browser’s "back" closes a menu and returns the focus, then leaves the page', async ({
  page,
  signIn,
}) => {
  await page.goto('/')
  await signIn()
  await choose(page, 'Уроки')
  const menu = page.getByRole('button', { name: 'Сортировка, Фильтр' })
  const sheet = page.getByRole('dialog')

  await menu.press('Enter')
  await page.getByRole('button', { name: 'Сортировка', exact: true }).press('Enter')
  await expect(sheet).toBeFocused()
  await page.goBack()
  await expect(sheet).toBeHidden()
  await expect(menu).toBeFocused()
  await expect(page).toHaveURL(/\/lessons/)
  await page.goBack()
  await expect(page).toHaveURL('/')
})

test('after two presses of the browser’s "back" at once the page still belongs to its address', async ({
  page,
  signIn,
}) => {
  await page.goto('/')
  await signIn()
  for (const entry of ['Новости', 'Пульс', 'Уроки']) await choose(page, entry)
  await page.getByRole('button', { name: 'Сортировка, Фильтр' }).click()
  await page.getByRole('button', { name: 'Сортировка', exact: true }).click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.evaluate(() => {
    history.back()
    history.back()
  })
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.goBack()
  await expect(page).toHaveURL(/\/pulse/)
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Пульс')
})

test('menus and tooltips are above the page, also in web views without popovers', async ({
  page,
  signIn,
}) => {
  await page.addInitScript(() => {
    Reflect.deleteProperty(HTMLElement.prototype, 'showPopover')
    // Such web views don't hide closed popovers either.
    const style = '<style>[popover] { display: block }</style>'
    addEventListener('DOMContentLoaded', () => document.head.insertAdjacentHTML('beforeend', style))
  })
  await open(page, signIn, '/lessons')
  await page.getByRole('button', { name: 'Сортировка, Фильтр' }).click()
  await page.getByRole('button', { name: 'Сортировка', exact: true }).click()
  await expect(page.getByRole('dialog', { name: 'Сортировка' })).toBeVisible()

  await page.goto('/study')
  await page.getByRole('button', { name: 'Назначил руководитель' }).first().click()
  const explanation = page.getByText('Обратите внимание на этот материал')
  await expect(explanation).toBeInViewport({ ratio: 1 })
  // A tap beside it doesn't open the lesson there.
  await page.getByRole('link', { name: 'Действия при пожаре' }).first().tap({ force: true })
  await expect(explanation).toBeHidden()
  await page.getByRole('tab', { name: 'Тесты' }).click()

  await page.goto('/plans/my_goals')
  await page.locator('[aria-description="Приоритет: Высокий"]').first().tap()
  const tip = page.getByText('Приоритет: Высокий')
  await expect(tip).toBeVisible()
  // The first tap only closes the tooltip, also on a slider, which acts without a click.
  const slider = page.getByRole('slider').first()
  const progress = await slider.inputValue()
  await slider.tap({ force: true })
  await expect(tip).toBeHidden()
  await expect(slider).toHaveValue(progress)
  await page.locator('[aria-description="Приоритет: Высокий"]').first().tap()
  await expect(tip).toBeVisible()
  const create = page.getByRole('button', { name: 'Создать цель' })
  await create.tap()
  await expect(tip).toBeHidden()
  await create.click()
  await expect(page.getByRole('dialog')).toBeVisible()
})

test('the message of a refusal doesn’t cover the buttons', async ({ page, signIn, portal }) => {
  portal.world.developmentPlans.goals.splice(0, 3)
  const notice = page.getByText('Сегодня не принимаем')
  const pressTwice = async (name: string) => {
    const button = page.getByRole('button', { name, exact: true })
    await button.click()
    await expect(notice).toBeVisible()
    await button.click({ timeout: 2500 })
  }
  await open(page, signIn, '/plans/my_goals')
  portal.fail('POST /api/v1/*', 422, { message: 'Сегодня не принимаем' })
  await page.getByRole('article').getByRole('button', { name: 'Действия' }).first().click()
  await page.getByRole('button', { name: 'Изменить', exact: true }).click()
  await page.getByLabel('Название цели').fill('Новая цель')
  await pressTwice('Сохранить')
  // Above the likes and comments in the page's footer.
  await page.goto('/event/19')
  await pressTwice('Записаться')

  // Above a menu that is opened meanwhile.
  await page.goto('/pulse')
  const post = page.getByRole('article').first()
  await post.getByRole('button', { name: /^Понравилось/ }).click()
  await expect(notice).toBeVisible()
  await post.getByRole('button', { name: 'Действия с постом' }).click()
  await page.getByRole('button', { name: 'Открепить' }).click({ timeout: 2000 })
})
