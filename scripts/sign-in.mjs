/** `as` is login:password. */
export async function signIn(page, as) {
  const [login, password] = as.split(':')
  await page.goto('/login')
  await page.locator('input[autocomplete=username]').fill(login)
  await page.locator('input[autocomplete=current-password]').fill(password)
  await page.getByRole('checkbox').first().check()
  await page.getByRole('button', { name: 'Войти' }).click()
  await page.waitForURL((url) => url.pathname !== '/login')
}

/** The screen size that the app is designed for. */
export const phone = {
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: 2,
  isMobile: true,
  hasTouch: true,
}
