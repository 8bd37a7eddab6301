/*
 * Renders the portal's HTML pages and carries a session between the app and a browser. The sign-on
 * form checks a password, opens a session and sends its token back to the address given in
 * backUrl. The enter page takes a token the other way, from the address into a cookie, and the
 * last handler reads that cookie to show who is signed in. That handler matches every path, so it
 * has to stay registered after the others.
 */
import { getCookie, setCookie } from 'hono/cookie'
import { html } from 'hono/html'
import { portalModule, readForm, say, sessionCookie, type Call } from './http'
import { fullName } from './people'
import { checkPassword, openSession } from './session'
import type { Texts } from './texts'

/** The portal's own pages, which the in-app browser opens. */
export const pages = portalModule()

/**
 * Strings put into the html template are escaped, while parts made with html themselves are
 * inserted as markup. So content may be either, and plain text from a request has to be passed as
 * a string. The header keeps the page's own address, which can hold a token, out of the requests
 * made from it.
 */
function page(c: Call, title: string, content: unknown, status: 200 | 401 = 200) {
  c.header('Referrer-Policy', 'no-referrer')
  const { settings } = c.var.world
  return c.html(
    html`<!doctype html>
      <html lang="${c.var.language}">
        <head>
          <meta charset="utf-8" />
          <meta name="viewport" content="width=device-width, initial-scale=1" />
          <title>${title} · ${settings.company}</title>
          <style>
            body {
              margin: 0;
              font:
                16px/1.5 system-ui,
                sans-serif;
              color: #172124;
              background: #eef3f3;
            }
            header {
              padding: 14px 20px;
              background: #fff;
            }
            header img {
              display: block;
              height: 36px;
            }
            main {
              margin: 24px max(16px, 50% - 280px);
              padding: 24px;
              border-radius: 16px;
              background: #fff;
              overflow-wrap: anywhere;
            }
            h1 {
              margin: 0 0 12px;
              font-size: 22px;
              line-height: 1.3;
            }
            label {
              display: block;
              margin: 16px 0;
            }
            input {
              box-sizing: border-box;
              width: 100%;
              margin-top: 4px;
              padding: 12px;
              border: 1px solid #b9c6c7;
              border-radius: 10px;
              font: inherit;
            }
            button {
              width: 100%;
              padding: 13px;
              border: 0;
              border-radius: 10px;
              font: inherit;
              font-weight: 600;
              color: #fff;
              background: ${settings.colors.blue};
            }
            a {
              color: ${settings.colors.blue};
            }
          </style>
        </head>
        <body>
          <header><img src="/picture/logo/page.svg" alt="${settings.company}" /></header>
          <main>
            <h1>${title}</h1>
            ${content}
          </main>
        </body>
      </html>`,
    status,
  )
}

const signInAgain: Texts = {
  ru: 'Войдите в приложение заново',
  en: 'Sign in to the app again',
  ky: 'Колдонмого кайрадан кириңиз',
  uz: 'Ilovaga qaytadan kiring',
}
const otherSite: Texts = {
  ru: 'Ссылка ведёт на другой сайт',
  en: 'The link leads to another site',
  ky: 'Шилтеме башка сайтка алып барат',
  uz: 'Havola boshqa saytga olib boradi',
}

/** Signs the browser in with the app's token and shows the page that the app names. */
pages.get('/enter', (c) => {
  const { world } = c.var
  const token = c.req.query('token') ?? ''
  // An unknown token ends here, before a cookie is set or the return address is looked at.
  if (!world.sessions.has(token)) return page(c, say(c, signInAgain), '', 401)
  // The cookie holds the session token itself, which the last handler looks up in the sessions.
  // Scripts on the page can't read it.
  setCookie(c, sessionCookie, token, { httpOnly: true, sameSite: 'Lax', path: '/' })
  // Set here as well because a redirect doesn't go through page, and this address has the token in
  // its query.
  c.header('Referrer-Policy', 'no-referrer')

  // The origin of this request can differ from the configured one, so both are accepted below.
  const here = new URL(c.req.url).origin
  const returnUrl = c.req.query('returnUrl') ?? ''
  // A path such as /news is resolved against this origin, and text that can't be parsed leads to
  // the start page. The origin is compared only after parsing, because a value that begins with
  // two slashes looks like a path but names another host.
  const address = new URL(URL.canParse(returnUrl, here) ? returnUrl : '/', here)
  if ([here, c.var.origin].includes(address.origin)) return c.redirect(address.href)
  // Only web addresses become a link. Another scheme, such as javascript:, gets the page with its
  // title alone.
  const isPage = /^https?:$/.test(address.protocol)
  const link = html`<a href="${address.href}" rel="noreferrer">${address.href}</a>`
  return page(c, say(c, otherSite), isPage ? link : '')
})

const oauthTexts: Record<'title' | 'login' | 'password' | 'button' | 'refused', Texts> = {
  title: { ru: 'Единый вход', en: 'Single sign-on', ky: 'Бирдиктүү кирүү', uz: 'Yagona kirish' },
  login: { ru: 'Логин', en: 'Login', ky: 'Логин', uz: 'Login' },
  password: { ru: 'Пароль', en: 'Password', ky: 'Сырсөз', uz: 'Parol' },
  button: { ru: 'Войти', en: 'Sign in', ky: 'Кирүү', uz: 'Kirish' },
  refused: {
    ru: 'Неверный логин или пароль',
    en: 'Wrong login or password',
    ky: 'Логин же сырсөз туура эмес',
    uz: 'Login yoki parol noto‘g‘ri',
  },
}

/** The page of the company's sign-on provider. */
function oauthPage(c: Call, isRefused = false) {
  const text = (key: keyof typeof oauthTexts) => say(c, oauthTexts[key])
  // The form has no action, so the browser posts it to the current address and backUrl stays in
  // the query for the POST handler.
  const form = html`<form method="post">
    ${isRefused ? html`<p role="alert">${text('refused')}</p>` : ''}
    <label>${text('login')}<input name="login" autocomplete="username" required /></label>
    <label
      >${text('password')}<input
        name="password"
        type="password"
        autocomplete="current-password"
        required
    /></label>
    <button>${text('button')}</button>
  </form>`
  return page(c, text('title'), form, isRefused ? 401 : 200)
}

pages.get('/login/oauth', (c) => oauthPage(c))

pages.post('/login/oauth', async (c) => {
  const { world, origin } = c.var
  const backUrl = c.req.query('backUrl') ?? ''
  // Comes before the form is read, so with a refused address no password is checked and no session
  // opened. The address is shown as text, not as a link.
  if (!isApp(backUrl, world.settings.appScheme)) return page(c, say(c, otherSite), backUrl, 401)
  const form = await readForm(c)
  const checked = checkPassword(world, form.text('login'), form.text('password'))
  // An attempts key marks a failed check; otherwise the result is what openSession needs. The
  // message doesn't tell whether the login or the password was wrong.
  if ('attempts' in checked) return oauthPage(c, true)
  const back = new URL(backUrl)
  // Setting the parameters replaces any of the same name and keeps the rest of the query.
  back.searchParams.set('token', openSession(world, checked))
  back.searchParams.set('portal', origin)
  return c.redirect(back.href)
})

/** Only the app gets a token: at its own URL scheme or, in a browser, on this machine. */
function isApp(address: string, scheme: string): boolean {
  // Without this, new URL would throw on a relative or malformed address.
  if (!URL.canParse(address)) return false
  // The protocol includes its colon, so the scheme in the settings must be written with one too.
  const { protocol, href } = new URL(address)
  return protocol === scheme || /^https?:\/\/(localhost|127\.0\.0\.1|\[::1\])[:/]/.test(href)
}

const portalPage: Texts = {
  ru: 'Страница портала',
  en: 'Portal page',
  ky: 'Порталдын барагы',
  uz: 'Portal sahifasi',
}

pages.get('*', (c) => {
  // Unknown API paths get a 404 instead of a page with status 200.
  if (c.req.path.startsWith('/api/')) return c.notFound()
  const { world } = c.var
  // Without a cookie or a live session no person is found, and the page leaves out the name.
  const id = world.sessions.get(getCookie(c, sessionCookie) ?? '')
  const reader = world.people.find((person) => person.id === id)
  return page(
    c,
    say(c, portalPage),
    html`<p>${c.req.path}</p>
      ${reader ? html`<p>${fullName(reader)}</p>` : ''}`,
  )
})
