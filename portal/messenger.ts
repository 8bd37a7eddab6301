import { portalModule, signedIn } from './http'

export const messenger = portalModule()

messenger.get('/api/v1/messenger', (c) => {
  const me = signedIn(c)
  return c.json({
    data: {
      newMessagesCount: 0,
      available: true,
      // True as long as the rules of the messenger are not accepted.
      agreement: !c.var.world.messengerAgreements.has(me.id),
    },
  })
})
