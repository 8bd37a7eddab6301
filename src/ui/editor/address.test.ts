import { expect, test } from 'vitest'
import { linkAddress, videoHtml } from './address'

test.each([
  [' bereg.ru/правила ', 'https://bereg.ru/правила'],
  ['localhost:8200', 'https://localhost:8200'],
  ['http://bereg.ru', 'http://bereg.ru'],
  ['help@bereg.ru', 'mailto:help@bereg.ru'],
  ['/news/5', '/news/5'],
  ['javascript:alert(1)', 'https://javascript:alert(1)'],
])('%s links to %s', (typed, address) => {
  expect(linkAddress(typed)).toBe(address)
})

test.each([
  [
    'youtu.be/a_b-C1',
    '<iframe src="https://www.youtube.com/embed/a_b-C1" allowfullscreen=""></iframe>',
  ],
  [
    'https://rutube.ru/video/0a1b2c/',
    '<iframe src="https://rutube.ru/play/embed/0a1b2c" allowfullscreen=""></iframe>',
  ],
  ['https://bereg.ru/1.mp4', '<video src="https://bereg.ru/1.mp4" controls=""></video>'],
])('%s plays as %s', (typed, html) => {
  expect(videoHtml(typed)).toBe(html)
})
