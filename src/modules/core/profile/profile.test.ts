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

describe('followed kinds of posts', () => {
  test.each([
    { categories: kinds(), followed: [] },
    { categories: kinds('pulse'), followed: ['pulse'] },
    // The portal may only mark "all".
    { categories: kinds('all'), followed: ['blogs', 'pulse', 'news'] },
  ])('$followed', ({ categories, followed }) => {
    expect(followedOf(categories)).toEqual(followed)
  })

  test.each([
    { taps: ['pulse'], sent: ['pulse'] },
    { taps: ['pulse', 'blogs', 'news'], sent: ['all'] },
    { taps: ['all'], sent: ['all'] },
    { taps: ['all', 'news'], sent: ['blogs', 'pulse'] },
    { taps: ['all', 'all'], sent: [] },
  ])('taps on $taps send $sent', ({ taps, sent }) => {
    let chosen: string[] = []
    for (const tap of taps) chosen = afterTap(tap, chosen, kinds())
    expect(toSend(chosen, kinds())).toEqual(sent)
  })
})

test('links to social networks are made from a user name, a phone number or an address', () => {
  users.put({
    id: 5,
    socialVk: 'https://vk.com/vetrov',
    socialTg: '+7 900 555-11-37',
    socialFb: 'javascript:1',
    socialIg: '@vetrov',
    socialWa: '8 (900) 555-11-37',
    socialTw: 'twitter.com/vetrov',
  })
  expect(socialNetworks(users.get(5) as User).map(({ url }) => url)).toEqual([
    'https://www.facebook.com/javascript:1',
    'https://vk.com/vetrov',
    'https://www.instagram.com/vetrov',
    'https://wa.me/79005551137',
    'https://t.me/+79005551137',
    'https://twitter.com/vetrov',
  ])
})
