import { portalModule, readForm, signedIn } from './http'

/** A push notification that the portal has sent. */
export interface Push {
  personId: number
  title: string
  body: string
}

export const push = portalModule()

push.post('/api/v1/push/subscribe', async (c) => {
  const me = signedIn(c)
  const identifier = (await readForm(c)).text('identifier')
  if (!identifier) return c.json({ result: false, subscribed: false })
  // A phone belongs to the last person who signed in on it.
  c.var.world.phones.set(identifier, me.id)
  return c.json({ result: true, subscribed: true })
})

push.post('/api/v1/push/send', async (c) => {
  const me = signedIn(c)
  const form = await readForm(c)
  c.var.world.pushes.push({
    personId: me.id,
    title: form.text('title'),
    body: form.text('body'),
  })
  return c.json({ result: true })
})
