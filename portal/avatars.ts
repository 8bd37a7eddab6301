import { filePath, keepFile } from './files'
import { inOwnOrder, portalModule, readForm, refuse, signedIn, type Call } from './http'
import type { Person } from './world'

/** The pictures from which a person chooses a face. */
export const avatars = portalModule()

function gallery(c: Call, { avatars, avatarId }: Person) {
  return c.json({
    result: true,
    avatars: inOwnOrder(c, avatars).map(({ id, image }) => {
      const address = c.var.origin + image
      return { id, image: address, preview: address }
    }),
    ...(avatarId !== null && { currentAvatar: String(avatarId) }),
  })
}

avatars.get('/api/v1/user/avatar', (c) => gallery(c, signedIn(c)))

avatars.post('/api/v1/user/avatar/select', async (c) => {
  const me = signedIn(c)
  const id = Number((await readForm(c)).text('avatarId'))
  if (!me.avatars.some((avatar) => avatar.id === id)) return c.json({ result: false })
  me.avatarId = id
  return gallery(c, me)
})

avatars.post('/api/v1/user/avatar/delete', async (c) => {
  const me = signedIn(c)
  const id = Number((await readForm(c)).text('avatarId'))
  me.avatars = me.avatars.filter((avatar) => avatar.id !== id)
  if (me.avatarId === id) me.avatarId = null
  return gallery(c, me)
})

avatars.post('/api/v1/user/avatar/upload', async (c) => {
  const me = signedIn(c)
  const file = (await readForm(c)).file('file')
  if (!file?.type.startsWith('image/')) {
    return refuse(c, 400, {
      ru: 'Выберите фотографию',
      en: 'Choose a photo',
      ky: 'Сүрөт тандаңыз',
      uz: 'Rasm tanlang',
    })
  }
  const stored = await keepFile(c.var.world, file)
  const id = 1 + Math.max(me.id * 10, ...me.avatars.map((avatar) => avatar.id))
  me.avatars.unshift({ id, image: filePath(stored) })
  me.avatarId = id
  return gallery(c, me)
})
