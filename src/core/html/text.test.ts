import { expect, test } from 'vitest'
import { plainLines, titleText } from './text'

test.each([
  ['Закон <b>о защите</b> прав', 'Закон о защите прав'],
  ['Вопросы&nbsp;&amp; ответы', 'Вопросы\u00A0& ответы'],
  ['Lead <North>', 'Lead <North>'],
  ['Тег <b>', 'Тег <b>'],
  ['Чай<br>и <b class="x">кофе</b>', 'Чай и кофе'],
  ['План < 5', 'План < 5'],
  ['R&D&copy.png &laquo;5 &lt; 6&raquo; &unknown;', 'R&D&copy.png «5 < 6» &unknown;'],
])('the title "%s" reads "%s"', (title, words) => {
  expect(titleText(title)).toBe(words)
})

test.each([
  ['Чай<br />&amp; <b>кофе</b><br />\nСахар', 'Чай\n& кофе\nСахар'],
  ['Взять:<ul><li>чай</li><li>кофе</li></ul>', 'Взять:\nчай\nкофе'],
  ['<p>Раз</p><p><br></p><p>Два</p>', 'Раз\n\nДва'],
  ['<p>Взять:</p>\n<ol>\n\t<li>чай</li>\n\t<li>кофе</li>\n</ol>', 'Взять:\nчай\nкофе'],
])('plainLines keeps the lines of %s', (html, text) => expect(plainLines(html)).toBe(text))
