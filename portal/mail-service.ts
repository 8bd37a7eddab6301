import { portalModule } from './http'
import { sendMail } from './world'

/** The web service, not part of a portal, that sends the support form by e-mail. */
export const mailService = portalModule()

mailService.post('/v2/email/send', (c) => {
  const { apikey, to, subject, bodyText } = c.req.query()
  if (!apikey || !to || !subject || !bodyText) return c.json({ success: false }, 401)
  sendMail(c.var.world, { to, subject, text: bodyText })
  return c.json({ success: true })
})
