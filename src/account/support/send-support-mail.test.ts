import { expect, test, vi } from 'vitest'
import { usePlatformStore } from '@/core/portal/platform'
import { useThemingStore } from '@/core/portal/theming'
import { useAuthStore } from '@/core/session/auth'
import { useUsersStore } from '@/core/session/users'
import { sendSupportMail } from './send-support-mail'

vi.mock('@/core/build', async (original) => {
  const { build } = await original<typeof import('@/core/build')>()
  const mail = { service: 'https://mail.test', key: 'AB&C', sender: 'app@mail.test' }
  return { build: { ...build, mail } }
})

test('the message arrives unchanged and without the session’s token', async () => {
  usePlatformStore().name = 'portal.test'
  useThemingStore().supportEmail = 'help@portal.test'
  useAuthStore().token = 'secret'
  useUsersStore().me = { firstName: 'Анна', lastName: 'Соколова' }
  const fetch = vi.fn(
    async (..._request: [string, RequestInit]) => new Response('', { status: 200 }),
  )
  vi.stubGlobal('fetch', fetch)

  const message = 'a+b=c & d#e\n&to=evil@mail.test'
  expect(await sendSupportMail('a+b@mail.test', message)).toBe(true)
  const [address, request] = fetch.mock.calls[0]!
  const { origin, pathname, searchParams, hash } = new URL(address)
  expect(origin + pathname + hash).toBe('https://mail.test/v2/email/send')
  const { bodyText, ...rest } = Object.fromEntries(searchParams)
  expect(rest).toEqual({
    apikey: 'AB&C',
    from: 'app@mail.test',
    to: 'help@portal.test',
    subject: '[App] a+b@mail.test',
  })
  expect(bodyText).toContain(`\n${message}\n`)
  expect(bodyText).toContain('Пользователь: Анна Соколова')
  expect(JSON.stringify([address, request])).not.toContain('secret')

  fetch.mockImplementation(async () => new Response('', { status: 500 }))
  expect(await sendSupportMail('a@mail.test', 'x')).toBe(false)
})
