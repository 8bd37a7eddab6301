import { beforeEach, expect, test, vi } from 'vitest'
import { cleanElements, cleanHtml } from './clean'

// The test's browser loads no frames and logs each.
beforeEach(() => void vi.spyOn(process.stderr, 'write').mockReturnValue(true))

function cleanArticle(html: string): string {
  const holder = document.createElement('div')
  holder.append(cleanElements(html))
  return holder.innerHTML
}

test.each([
  '<p class="important" style="color: red">Текст<br>и&nbsp;ещё</p>',
  '<a href="https://portal.ru/a?b=1&amp;c=2#d" target="_blank">Ссылка</a>',
  '<a href="/study/lessons/5">Урок</a><a href="mailto:a@b.ru">Почта</a><a href="tel:+7999">Звонок</a>',
  '<a href="com.quorvane.veltrano:///lesson/5">В приложении</a>',
  '<table><tbody><tr><td colspan="2">1</td></tr></tbody></table>',
  '<img src="/upload/1.png" alt="Схема" width="300"><img src="data:image/png;base64,AAAA">',
  '<audio controls="" src="/a.mp3"></audio>',
  '<video controls="" width="640" height="360" poster="/p.png"><source src="/v.mp4" type="video/mp4"></video>',
  '<iframe src="https://video.ru/embed/1" width="640" height="360" allowfullscreen=""></iframe>',
  '<iframe src="//video.ru/embed/1"></iframe>',
  '<details><summary>Ответ</summary>42</details>',
])('an article keeps %s', (html) => {
  expect(cleanArticle(html)).toBe(html)
})

test.each([
  ['<img src="x" onerror="alert(1)">', '<img src="x">'],
  ['<script>alert(1)</script>a', 'a'],
  ['<style>body { display: none }</style>a', 'a'],
  ['<a href="javascript:alert(1)">a</a>', '<a>a</a>'],
  ['<a href=" java\nscript:alert(1)">a</a>', '<a>a</a>'],
  ['<a href="&#106;avascript:alert(1)">a</a>', '<a>a</a>'],
  ['<a href="data:text/html,<script>alert(1)</script>">a</a>', '<a>a</a>'],
  ['<img src="javascript:alert(1)">', '<img>'],
  ['<iframe src="javascript:alert(1)"></iframe>a', 'a'],
  ['<iframe src="data:text/html,x"></iframe>a', 'a'],
  ['<iframe srcdoc="<script>alert(1)</script>"></iframe>a', 'a'],
  ['<form action="https://evil.ru"><b>a</b></form>', '<b>a</b>'],
  ['<svg><a xlink:href="javascript:alert(1)"><text>a</text></a></svg>', ''],
  ['a<object data="x.swf"></object>', 'a'],
  [
    '<button popovertarget="a">a</button><p id="a" popover="">b</p>',
    '<button>a</button><p id="a">b</p>',
  ],
  ['<label for="v-1">a</label>', '<label>a</label>'],
  [
    '<button command="show-modal" commandfor="a">a</button><dialog id="a">b</dialog>',
    '<button>a</button><dialog id="a">b</dialog>',
  ],
])('an article drops what could do harm in %s', (html, clean) => {
  expect(cleanArticle(html)).toBe(clean)
})

test.each([
  ['<b>Аня</b> <mark>Ли</mark><br>', '<b>Аня</b> <mark>Ли</mark><br>'],
  [
    '<img class="smiles_element big" src="/1.png" width="900">',
    '<img class="smiles_element" src="/1.png" height="20" width="20">',
  ],
  [
    '<a class="ion-page" style="position: absolute" target="_top" id="app" href="/news">a</a>',
    '<a href="/news">a</a>',
  ],
  ['<a href="/news"><font size="7">a</font></a>', '<a href="/news">a</a>'],
  ['a<iframe src="https://video.ru/1"></iframe>', 'a'],
])('a caption drops what could do harm in %s', (html, clean) => {
  expect(cleanHtml(html)).toBe(clean)
})

test('a frame may play videos, but gets neither camera nor location', () => {
  const frame = (allow: string) => `<iframe src="https://video.ru/1" allow="${allow}"></iframe>`
  expect(cleanArticle(frame('autoplay; camera *; geolocation'))).toBe(frame('autoplay'))
})

test('every v-html gets cleaned HTML', () => {
  const sources = import.meta.glob<string>('/src/**/*.vue', {
    query: 'raw',
    import: 'default',
    eager: true,
  })
  const others = Object.entries(sources).flatMap(([file, source]) =>
    Array.from(source.matchAll(/v-html="([^"]*)"/g), ([, html = '']) => `${file}: ${html}`).filter(
      (place) => !/: clean(Html|Words)\(/.test(place),
    ),
  )
  // The app's own drawings, and HTML that these components clean in their scripts.
  expect(others).toEqual([
    '/src/icons/QvIcon.vue: icon.markup',
    '/src/ui/html/QvPortalHtml.vue: content',
    '/src/ui/pictures/QvPicture.vue: picture.data',
    '/src/ui/selects/QvSelectInput.vue: title',
    '/src/ui/selects/QvSelectOption.vue: titleHtml(option, search)',
  ])
})
