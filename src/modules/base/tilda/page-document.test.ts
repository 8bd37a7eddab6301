import { expect, test } from 'vitest'
import { pageDocument } from './page-document'

test('scripts keep their order; relative addresses are resolved on the portal', () => {
  const html = pageDocument(
    {
      title: 'Скидки </title><script>1</script>',
      js: ['/a.js', 'https://cdn.example/b.js?x="1"'],
      css: [],
      html: '<p>Цены</p>',
    },
    'https://portal.example',
  )
  const page = new DOMParser().parseFromString(html, 'text/html')
  expect(page.title).toBe('Скидки </title><script>1</script>')
  expect(page.querySelector('base')?.getAttribute('href')).toBe('https://portal.example')
  expect(Array.from(page.head.children, ({ id, tagName }) => id || tagName)).toEqual([
    'TITLE',
    'BASE',
    'tildaJS_0',
    'tildaJS_1',
    'SCRIPT',
  ])
  expect(page.body.className).toBe('t-body')
  expect(page.body.innerHTML).toBe('<p>Цены</p>')
})
