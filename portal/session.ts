import { randomBytes, randomInt, randomUUID } from 'node:crypto'
import { portalModule, readForm, refuse, say, signedIn, type Call } from './http'
import type { Texts } from './texts'
import { personRecord } from './users'
import { sendMail, type PendingSignIn, type Person, type World } from './world'

const allowedTries = 5
const lockSeconds = 300
const allowedCodes = 3
const codeSeconds = 600
/** Seconds between two e-mails to a person. */
export const mailSeconds = 60

export const session = portalModule()

/** Whole seconds until a moment; 0 once it is over. */
export function secondsTo(moment: number): number {
  return Math.max(0, Math.ceil((moment - Date.now()) / 1000))
}

export function inSeconds(seconds: number): number {
  return Date.now() + seconds * 1000
}

/** Finds a person by login, e-mail or phone number. */
export function findPerson(world: World, typed: string): Person | undefined {
  const name = typed.trim().toLowerCase()
  return world.people.find(
    ({ deleted, login, email, phone }) => !deleted && [login, email, phone].includes(name),
  )
}

export function openSession(world: World, person: Person): string {
  const token = randomBytes(32).toString('base64url')
  world.sessions.set(token, person.id)
  return token
}

/** Ends all sessions of a person but the `kept` one. */
export function closeSessions(world: World, person: Person, kept?: string): void {
  for (const [token, id] of world.sessions) {
    if (id === person.id && token !== kept) world.sessions.delete(token)
  }
}

interface Refused {
  attempts: number
  newAttemptTime?: number
}

/** Wrong passwords are counted for the person, or for the typed name if it is unknown. */
export function checkPassword(world: World, username: string, password: string): Person | Refused {
  const person = findPerson(world, username)
  const key = person ? String(person.id) : username.trim().toLowerCase()
  const { failed, lockedUntil } = world.tries.get(key) ?? { failed: 0, lockedUntil: 0 }
  const wait = secondsTo(lockedUntil)
  if (wait) return { attempts: 0, newAttemptTime: wait }
  if (person?.password === password) {
    world.tries.delete(key)
    return person
  }
  const attempts = allowedTries - failed - 1
  if (!attempts) return { attempts, newAttemptTime: lock(world, key) }
  world.tries.set(key, { failed: failed + 1, lockedUntil: 0 })
  return { attempts }
}

function lock(world: World, key: string): number {
  world.tries.set(key, { failed: 0, lockedUntil: inSeconds(lockSeconds) })
  return lockSeconds
}

function signInAnswer(c: Call, person: Person) {
  const token = openSession(c.var.world, person)
  return c.json({ result: true, token, user: personRecord(c, person) })
}

session.post('/api/v1/login', async (c) => {
  const { world } = c.var
  const form = await readForm(c)
  const checked = checkPassword(world, form.text('username'), form.text('password'))
  if ('attempts' in checked) return c.json({ result: false, ...checked })
  if (!checked.hasSecondFactor) return signInAnswer(c, checked)

  const uuid = randomUUID()
  const pending = { person: checked, code: '', wrongCodes: 0, nextMailAt: 0, validUntil: 0 }
  world.pendingSignIns.set(uuid, pending)
  mailCode(c, pending)
  return c.json({ uuid, email: checked.email, secondsToEmail: mailSeconds })
})

function mailCode(c: Call, pending: PendingSignIn): void {
  pending.code = String(randomInt(1_000_000)).padStart(6, '0')
  pending.nextMailAt = inSeconds(mailSeconds)
  pending.validUntil = inSeconds(codeSeconds)
  const subject = { ru: 'Код для входа', en: 'Sign-in code', ky: 'Кирүү коду', uz: 'Kirish kodi' }
  sendMail(c.var.world, { to: pending.person.email, subject: say(c, subject), text: pending.code })
}

const wrongCode: Texts = {
  ru: 'Неверный код.<br>Проверьте письмо и введите код ещё раз',
  en: 'Wrong code.<br>Check the e-mail and enter the code again',
  ky: 'Код туура эмес.<br>Катты текшерип, кодду кайра киргизиңиз',
  uz: 'Kod noto‘g‘ri.<br>Xatni tekshirib, kodni qayta kiriting',
}
const staleCode: Texts = {
  ru: 'Код больше не действует. Войдите заново',
  en: 'The code is no longer valid. Sign in again',
  ky: 'Код мындан ары жараксыз. Кайрадан кириңиз',
  uz: 'Kod endi yaroqsiz. Qaytadan kiring',
}
const tooManyCodes: Texts = {
  ru: 'Слишком много неверных кодов.<br>Попробуйте позже',
  en: 'Too many wrong codes.<br>Try again later',
  ky: 'Туура эмес коддор өтө көп.<br>Кийинчерээк аракет кылыңыз',
  uz: 'Noto‘g‘ri kodlar juda ko‘p.<br>Keyinroq urinib ko‘ring',
}

session.get('/api/v1/login/verification/:uuid/code/:code', (c) => {
  const { world } = c.var
  const { uuid, code } = c.req.param()
  const pending = world.pendingSignIns.get(uuid)
  const errors = (texts: Texts) => [{ message: say(c, texts) }]
  if (!pending || !secondsTo(pending.validUntil)) {
    return c.json({ result: false, backToLogin: true, errors: errors(staleCode) })
  }
  if (pending.code === code) {
    world.pendingSignIns.delete(uuid)
    return signInAnswer(c, pending.person)
  }
  pending.wrongCodes += 1
  if (pending.wrongCodes < allowedCodes) return c.json({ result: false, errors: errors(wrongCode) })
  world.pendingSignIns.delete(uuid)
  const lockTime = lock(world, String(pending.person.id))
  return c.json({ result: false, backToLogin: true, errors: errors(tooManyCodes), lockTime })
})

session.post('/api/v1/login/resendVerificationEmail/:uuid', (c) => {
  const pending = c.var.world.pendingSignIns.get(c.req.param('uuid'))
  if (!pending) return refuse(c, 422, staleCode)
  if (!secondsTo(pending.nextMailAt)) mailCode(c, pending)
  return c.json({ secondsForNewSend: secondsTo(pending.nextMailAt) })
})

session.get('/api/v1/user/me', (c) => c.json({ data: personRecord(c, signedIn(c)) }))

session.get('/api/v1/logout', (c) => {
  signedIn(c)
  c.var.world.sessions.delete(c.req.header('Authorization')!)
  return c.json({ result: true })
})
