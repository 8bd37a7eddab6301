import { portalModule, signedIn } from './http'
import type { Person } from './people'

/** Birthdays and congratulations. */
export interface BirthdaysWorld {}

export function exampleBirthdays(_people: Person[]): BirthdaysWorld {
  return {}
}

export const birthdays = portalModule()

/**
 * The greeting on one's own birthday, until its notice is read. The app asks at every start, also
 * before anyone has signed in: nobody gets no greeting, and no error either.
 */
birthdays.get('/api/v1/birthday/popup', (c) => {
  if (!c.req.header('Authorization')) return c.json({ notice: null })
  const me = signedIn(c)
  const notice = c.var.world.notices.find(
    ({ personId, event, status }) =>
      personId === me.id && event === 'birthday' && status === 'sent',
  )
  if (!notice) return c.json({ notice: null })
  return c.json({
    notice: { id: notice.id },
    birthdayMessage: {
      title: `${me.firstName}, с днём рождения!`,
      text: '<p>Пусть ветер будет попутным, а берег — тёплым. Коллеги уже написали вам поздравления.</p>',
    },
  })
})
