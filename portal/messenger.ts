import { portalModule, signedIn } from './http'
import type { Person } from './people'

export interface MessengerWorld {
  /** Who has accepted the rules. */
  agreements: Set<number>
}

export function exampleMessenger(_people: Person[]): MessengerWorld {
  return { agreements: new Set() }
}

export const messenger = portalModule()

messenger.get('/api/v1/messenger', (c) => {
  const me = signedIn(c)
  return c.json({
    data: {
      newMessagesCount: 0,
      available: true,
      // True as long as the rules of the messenger are not accepted.
      agreement: !c.var.world.messenger.agreements.has(me.id),
    },
  })
})
