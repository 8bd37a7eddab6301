import { beforeEach, expect, test, vi } from 'vitest'
import { prefixContentUrls, readableContent } from './content'

// The test's browser loads no frames and logs each.
beforeEach(() => void vi.spyOn(process.stderr, 'write').mockReturnValue(true))

const portal = 'https://school.bereg.ru'

test.each([
  [
    '<img class="l_float" src="/upload/1.png" alt="a">',
    '<img class="l_float" src="https://school.bereg.ru/upload/1.png" alt="a">',
  ],
  ['<img src="/1.png" srcset="/2.png 2x">', '<img src="https://school.bereg.ru/1.png">'],
  [
    '<video controls="" src="/a b.mp4" poster="/p.png" width="640"></video>',
    '<video controls="" src="https://school.bereg.ru/a b.mp4" poster="https://school.bereg.ru/p.png" width="640"></video>',
  ],
  [
    '<audio controls=""><source type="audio/mpeg" src="/a.mp3"></audio>',
    '<audio controls=""><source type="audio/mpeg" src="https://school.bereg.ru/a.mp3"></audio>',
  ],
  [
    '<iframe width="640" src="//video.ru/1" allowfullscreen=""></iframe>',
    '<iframe width="640" src="https://video.ru/1" allowfullscreen=""></iframe>',
  ],
  [
    '<iframe src="http://www.youtube.com/embed/1"></iframe>',
    '<iframe src="https://www.youtube.com/embed/1"></iframe>',
  ],
  ['<img src="https://cdn.ru/1.png"><a href="http://bereg.ru">a</a>', undefined],
])('prefixContentUrls completes the addresses in %s', (html, expected) => {
  expect(prefixContentUrls(html, portal)).toBe(expected ?? html)
})

test('on an iPhone a YouTube video is a link to its page, other players stay', async () => {
  vi.resetModules()
  vi.doMock('@/core/phone/app', () => ({ isNative: () => true, isAndroid: () => false }))
  const { readableContent } = await import('./content')
  const html = ['www.youtube.com/embed/dQw4w9WgXcQ?rel=0', 'rutube.ru/play/embed/1']
    .map((player) => `<iframe src="//${player}"></iframe>`)
    .join('')
  const shown = readableContent(html, portal)
  expect(shown).toMatch(/^<a href="https:\/\/www.youtube.com\/watch\?v=dQw4w9WgXcQ".*<\/a><iframe/)
  expect(shown).toContain('src="https://rutube.ru/play/embed/1"')
  vi.doUnmock('@/core/phone/app')
})

test('without a portal addresses stay as they are', () => {
  expect(prefixContentUrls('<img src="/1.png">', '')).toBe('<img src="/1.png">')
})

const link = (address: string, text = address) => `<a href="${address}">${text}</a>`
const wrapped = (table: string) =>
  `<div class="qv-material_content__table-wrapper" tabindex="0">${table}</div>`
const table = (content: string) => `<table><tbody><tr><td>${content}</td></tr></tbody></table>`

test.each([
  // Web addresses in texts, without the punctuation after them.
  ['Смотри https://bereg.ru/a?b=1&amp;c=2.', `Смотри ${link('https://bereg.ru/a?b=1&amp;c=2')}.`],
  ['(www.bereg.ru), да', `(${link('https://www.bereg.ru', 'www.bereg.ru')}), да`],
  ['«https://берег.рф/правила»!', `«${link('https://берег.рф/правила')}»!`],
  ['https://wiki.ru/Ринг_(бокс)', link('https://wiki.ru/Ринг_(бокс)')],
  ['http://a.ru<br>http://b.ru', `${link('http://a.ru')}<br>${link('http://b.ru')}`],
  [link('https://bereg.ru'), link('https://bereg.ru')],
  ['<b title="https://a.ru">a</b>', '<b title="https://a.ru">a</b>'],
  // Only the outermost table gets a wrapper.
  [table('1') + table('2'), wrapped(table('1')) + wrapped(table('2'))],
  [table(table('1')), wrapped(table(table('1')))],
  // Accordions, which the portal opens by a script.
  [
    '<div class="accordion"><p class="accordion-title">Почему?</p><p class="accordion-content">Потому.</p></div>',
    '<details class="accordion"><summary>Почему?</summary><p class="accordion-content">Потому.</p></details>',
  ],
  // The result is clean HTML.
  ['https://a.ru/"onclick="alert(1)', `${link('https://a.ru/')}"onclick="alert(1)`],
  [`<img src="/x" onerror="alert(1)">`, `<img src="${portal}/x">`],
  ['<p>a</p><<b>img src=x onerror=alert(1)>', '<p>a</p>img src=x onerror=alert(1)&gt;'],
  ['&lt;img src=x onerror=alert(1)&gt;', '&lt;img src=x onerror=alert(1)&gt;'],
])('readableContent converts %s', (html, expected) => {
  expect(readableContent(html, portal)).toBe(expected)
})

test.each([
  ['/upload/rules.pdf', false],
  ['https://school.bereg.ru/upload/rules.pdf?page=2', false],
  ['/enter?returnUrl=https://evil.ru/1.pdf', true],
  ['//school.bereg.ru.evil.ru/1', true],
  ['https://video.ru/1', true],
])('a frame with %s is sandboxed: %s', (address, isSandboxed) => {
  const html = readableContent(`<iframe src="${address}"></iframe>`, portal)
  expect(html).toContain('<iframe')
  expect(html.includes('sandbox=')).toBe(isSandboxed)
  expect(html).not.toMatch(/allow-(top-navigation|modals|downloads)/)
})

test.each([
  [
    'Класс! <span class="a">Первый класс</span>',
    'класс',
    '<mark>Класс</mark>! <span class="a">Первый <mark>класс</mark></span>',
  ],
  ['<span class="span">a.b axb</span>', 'a.b', '<span class="span"><mark>a.b</mark> axb</span>'],
  ['<span class="span">a</span>', 'span', '<span class="span">a</span>'],
  ['a <b>1</b>', '<b>', 'a <b>1</b>'],
])('%s: "%s" is marked', (html, term, expected) => {
  expect(readableContent(html, portal, term)).toBe(expected)
})
