import { randomBytes } from 'node:crypto'
import { portalModule, readForm, refuse, say, signedIn, type Call } from './http'
import { closeSessions, findPerson, inSeconds, mailSeconds, secondsTo } from './session'
import type { Texts } from './texts'
import { day } from './times'
import { sendMail, type PasswordLink, type Person } from './world'

const linkSeconds = 3600
/** The portal reminds so many days before a password expires. */
const remindDays = 7

export const passwords = portalModule()

const wrongCurrent: Texts = {
  ru: 'Текущий пароль указан неверно',
  en: 'The current password is wrong',
  ky: 'Учурдагы сырсөз туура эмес',
  uz: 'Joriy parol noto‘g‘ri',
}
const differ: Texts = {
  ru: 'Пароли не совпадают',
  en: 'The passwords differ',
  ky: 'Сырсөздөр дал келген жок',
  uz: 'Parollar mos kelmadi',
}
const sameAsLast: Texts = {
  ru: 'Новый пароль совпадает с прежним',
  en: 'The new password is the same as the old one',
  ky: 'Жаңы сырсөз мурункусу менен бирдей',
  uz: 'Yangi parol avvalgisi bilan bir xil',
}
const againstRules: Texts = {
  ru: 'Пароль не подходит под правила портала',
  en: 'The password does not meet the rules of the portal',
  ky: 'Сырсөз порталдын эрежелерине туура келбейт',
  uz: 'Parol portal qoidalariga mos emas',
}
const likeLogin: Texts = {
  ru: 'Пароль не должен содержать <b>логин</b>',
  en: 'The password must not contain the <b>login</b>',
  ky: 'Сырсөздө <b>логин</b> болбошу керек',
  uz: 'Parolda <b>login</b> bo‘lmasligi kerak',
}
const staleLink: Texts = {
  ru: 'Ссылка больше не действует',
  en: 'The link is no longer valid',
  ky: 'Шилтеме мындан ары жараксыз',
  uz: 'Havola endi yaroqsiz',
}

/** Password rules by the portal's names. */
const rules: Record<string, (password: string) => number> = {
  minLength: (password) => password.length,
  requireDigits: (password) => password.match(/\d/g)?.length ?? 0,
  requireUppercase: (password) => password.match(/\p{Lu}/gu)?.length ?? 0,
  requireLowercase: (password) => password.match(/\p{Ll}/gu)?.length ?? 0,
  requireSpecialChars: (password) => password.match(/[!-/:-@[-`{-~]/g)?.length ?? 0,
}

function meetsRules(c: Call, password: string): boolean {
  const required = Object.entries(c.var.world.settings.passwordSettings)
  const isPlain = password.length <= 32 && password === password.trim()
  return isPlain && required.every(([rule, count]) => (rules[rule]?.(password) ?? 0) >= count)
}

/** A rule that isn't in the portal's settings: the app learns it from the refusal. */
function isLikeLogin({ login }: Person, password: string): boolean {
  return password.toLowerCase().includes(login)
}

function setPassword(c: Call, person: Person, password: string): void {
  person.password = password
  person.passwordChanged = new Date()
  closeSessions(c.var.world, person, c.req.header('Authorization'))
}

/** Sends a link by e-mail. The answer doesn't tell whether the account exists. */
passwords.post('/api/v1/login/password_restore', async (c) => {
  const { world, origin } = c.var
  const username = (await readForm(c)).text('username')
  if (!username || !world.settings.passwordRecovery) {
    return refuse(c, 422, {
      ru: 'Восстановить пароль не получится',
      en: 'The password cannot be restored',
      ky: 'Сырсөздү калыбына келтирүү мүмкүн эмес',
      uz: 'Parolni tiklab bo‘lmaydi',
    })
  }
  const person = findPerson(world, username)
  if (!person) return c.json({ result: true })

  const last = [...world.passwordLinks.values()].filter((link) => link.person === person).at(-1)
  const timeout = secondsTo(last?.nextMailAt ?? 0)
  if (timeout) return c.json({ result: false, timeout })

  const id = randomBytes(24).toString('base64url')
  const link = { person, nextMailAt: inSeconds(mailSeconds), validUntil: inSeconds(linkSeconds) }
  world.passwordLinks.set(id, link)
  sendMail(world, {
    to: person.email,
    subject: say(c, {
      ru: 'Новый пароль',
      en: 'A new password',
      ky: 'Жаңы сырсөз',
      uz: 'Yangi parol',
    }),
    text: `${origin}/login/password/${id}`,
  })
  return c.json({ result: true })
})

function passwordLink(c: Call, id: string): PasswordLink {
  const link = c.var.world.passwordLinks.get(id)
  return link && secondsTo(link.validUntil) ? link : refuse(c, 422, staleLink)
}

passwords.get('/api/v1/login/password_update/:id', (c) => {
  passwordLink(c, c.req.param('id'))
  return c.json({ result: true })
})

passwords.post('/api/v1/login/password_update/:id', async (c) => {
  const id = c.req.param('id')
  const { person } = passwordLink(c, id)
  const form = await readForm(c)
  const password = form.text('password')
  if (password !== form.text('password_confirm')) return refuse(c, 422, differ)
  if (!meetsRules(c, password)) return refuse(c, 422, againstRules)
  if (isLikeLogin(person, password)) return refuse(c, 422, likeLogin)
  setPassword(c, person, password)
  c.var.world.passwordLinks.delete(id)
  return c.json({ result: true })
})

/** Reminds of a password that expires soon, and requires a new one afterwards. */
passwords.post('/api/v1/user/password_update_modal', (c) => {
  const me = signedIn(c)
  const { passwordChangeDays } = c.var.world.settings
  const daysLeft = passwordChangeDays - (Date.now() - me.passwordChanged.getTime()) / day
  const notice = daysLeft <= 0 ? tooOld : daysLeft <= remindDays ? expiryNotice : undefined
  return c.json({
    showPasswordModal: daysLeft <= 0,
    passwordchangefrequencydayscount: passwordChangeDays,
    title: notice ? say(c, notice.title) : '',
    text: notice ? say(c, notice.text) : '',
  })
})

const tooOld: Record<'title' | 'text', Texts> = {
  title: {
    ru: 'Пора сменить пароль',
    en: 'Time for a new password',
    ky: 'Сырсөздү алмаштырууга убакыт келди',
    uz: 'Parolni almashtirish vaqti keldi',
  },
  text: {
    ru: 'Ваш пароль устарел. Придумайте новый, чтобы продолжить работу',
    en: 'Your password is out of date. Choose a new one to go on',
    ky: 'Сырсөзүңүз эскирди. Ишти улантуу үчүн жаңысын ойлоп табыңыз',
    uz: 'Parolingiz eskirdi. Ishni davom ettirish uchun yangisini o‘ylab toping',
  },
}
const expiryNotice: Record<'title' | 'text', Texts> = {
  title: {
    ru: 'Пароль скоро устареет',
    en: 'Your password will soon be out of date',
    ky: 'Сырсөз жакында эскирет',
    uz: 'Parol tez orada eskiradi',
  },
  text: {
    ru: 'Смените его сейчас, чтобы не отвлекаться потом',
    en: 'Change it now and have it done',
    ky: 'Кийин алаксыбаш үчүн азыр алмаштырыңыз',
    uz: 'Keyin chalg‘imaslik uchun hozir almashtiring',
  },
}

passwords.get('/api/v1/user/password_verification', (c) => {
  signedIn(c)
  return c.json({ passwordVerificationRequired: c.var.world.settings.asksCurrentPassword })
})

passwords.post('/api/v1/user/password_verification', (c) =>
  changePassword(c, c.var.world.settings.asksCurrentPassword),
)

passwords.post('/api/v1/user/password_update', (c) => changePassword(c, false))

async function changePassword(c: Call, needsCurrent: boolean) {
  const me = signedIn(c)
  const form = await readForm(c)
  const password = form.text('password[password]')
  const nothing = { password: null, current_password: null, user_change_password: null }
  const refused = (field: keyof typeof nothing, texts: Texts) =>
    c.json({ result: false, error: { ...nothing, [field]: [say(c, texts)] } })

  if (needsCurrent && form.text('current_password') !== me.password) {
    return refused('current_password', wrongCurrent)
  }
  if (password !== form.text('password[password_confirm]')) return refused('password', differ)
  if (password === me.password) return refused('password', sameAsLast)
  if (isLikeLogin(me, password)) return refused('password', likeLogin)
  // The app checks the rules itself: they have changed since it read them.
  if (!meetsRules(c, password)) return refused('user_change_password', againstRules)
  setPassword(c, me, password)
  return c.json({ result: true })
}
