/** Signs in where a page of the app would need it; `as` is login:password. */
export async function signIn(page, as) {
  const [login, password] = as.split(':')
  await page.goto('/login')
  await page.locator('input[autocomplete=username]').fill(login)
  await page.locator('input[autocomplete=current-password]').fill(password)
  await page.getByRole('checkbox').first().check()
  await page.getByRole('button', { name: 'Войти' }).click()
  await page.waitForURL((url) => url.pathname !== '/login')
}

/** A phone of the size that everything is designed for. */
export const phone = {
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: 2,
  isMobile: true,
  hasTouch: true,
}
