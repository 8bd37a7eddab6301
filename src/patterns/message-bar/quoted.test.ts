import { expect, it } from 'vitest'
import { quotedText, type Quoted } from './quoted'

it.each<[string, Quoted, string]>([
  ['lines', { text: '<p>Добрый день!</p><p>Буду<br>в&nbsp;9</p>' }, 'Добрый день! Буду в 9'],
  ['a sticker', { text: '<img class="stickers_element" src="/s/1.png">' }, 'Стикер'],
  ['words that look like HTML', { text: 'Тег &lt;img src=x&gt;' }, 'Тег <img src=x>'],
  ['words and files', { text: 'Фото', files: [1, 2] }, 'Фото • 2 файла'],
  ['files alone', { text: null, files: [1] }, '1 файл'],
])('%s on one line', (_name, message, line) => {
  expect(quotedText(message)).toBe(line)
})
