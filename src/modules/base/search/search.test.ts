import { expect, test } from 'vitest'
import { tagOf } from './hit'

test.each([
  { webUrl: 'https://p.ru/search?tags%5B%5D=%D1%81%D0%B2%D0%B5%D1%82', tag: 'свет' },
  { webUrl: '/search?module=all&tags%5B%5D=R%26D+%2B&tags%5B%5D=b#top', tag: 'R&D +' },
  { webUrl: 'https://p.ru/search', tag: undefined },
])('the tag in the address of a result: $tag', ({ webUrl, tag }) => {
  expect(tagOf({ categoryName: 'Теги', webUrl })).toBe(tag)
})
