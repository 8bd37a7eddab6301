/*
 * Gives signed-in people the portal's hotkeys, the same for everyone, one page at a time. The data
 * holds picture paths without a host, and the call completes them.
 */
import { paged, portalModule, signedIn } from './http'

export interface Hotkey {
  id: number
  title: string
  url: string
  /** A path on the portal; empty without a picture. */
  previewImage: string
}

export function exampleHotkeys(): Hotkey[] {
  return [
    {
      id: 1,
      title: 'Курс для новичков',
      url: '/study',
      previewImage: '/picture/cover/first-week.svg',
    },
    {
      id: 2,
      title: 'Заявка на отпуск',
      url: '/profile/documents',
      previewImage: '/picture/cover/vacation.svg',
    },
    { id: 3, title: 'Стандарты выкладки', url: '/library/category/3', previewImage: '' },
    { id: 4, title: 'Сказать спасибо', url: '/stars', previewImage: '/picture/cover/thanks.svg' },
    { id: 5, title: 'График инвентаризаций', url: '/events', previewImage: '' },
  ]
}

export const hotkeys = portalModule()

hotkeys.get('/api/v1/hotkey/hotkeys', (c) => {
  // Called for its 401 alone; the person isn't used.
  signedIn(c)
  const page = paged(c, c.var.world.hotkeys)
  // Copies the hotkeys, so the world keeps the bare paths and the address isn't added twice. An
  // empty path stays empty instead of turning into a link to the portal's root.
  const items = page.items.map((hotkey) => ({
    ...hotkey,
    previewImage: hotkey.previewImage && c.var.origin + hotkey.previewImage,
  }))
  return c.json({ ...page, items })
})
