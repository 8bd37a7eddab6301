import { describe, expect, test } from 'vitest'
import { users, type User } from '@/core/session/user-record'
import { socialNetworks } from './socials'
import { afterTap, followedOf, toSend } from './subscription'

const kinds = (...followed: string[]) =>
  ['all', 'blogs', 'pulse', 'news'].map((name) => ({
    name,
    title: name,
    subscribed: followed.includes(name),
  }))

describe('what is followed of a person', () => {
  test.each([
    { told: kinds(), followed: [] },
    { told: kinds('pulse'), followed: ['pulse'] },
    // The portal may only mark "all".
    { told: kinds('all'), followed: ['blogs', 'pulse', 'news'] },
  ])('$followed', ({ told, followed }) => {
    expect(followedOf(told)).toEqual(followed)
  })

  test.each([
    { taps: ['pulse'], sent: ['pulse'] },
    { taps: ['pulse', 'blogs', 'news'], sent: ['all'] },
    { taps: ['all'], sent: ['all'] },
    { taps: ['all', 'news'], sent: ['blogs', 'pulse'] },
    { taps: ['all', 'all'], sent: [] },
  ])('after taps on $taps the portal hears $sent', ({ taps, sent }) => {
    let chosen: string[] = []
    for (const tap of taps) chosen = afterTap(tap, chosen, kinds())
    expect(toSend(chosen, kinds())).toEqual(sent)
  })
})

test('social networks open by a name as well as by a whole address', () => {
  users.put({
    id: 5,
    socialVk: 'vetrov',
    socialTg: 'https://t.me/vetrov',
    socialFb: 'javascript:1',
  })
  expect(socialNetworks(users.get(5) as User).map(({ url }) => url)).toEqual([
    'https://www.facebook.com/javascript:1',
    'https://vk.com/vetrov',
    'https://t.me/vetrov',
  ])
})
