import { expect, test } from 'vitest'
import { findByTitle, titleHtml } from './option'

test.each([
  ['Работа с возражениями', 'раб', '<b>Раб</b>ота с возражениями'],
  ['Вопросы & ответы', 'ы & о', 'Вопрос<b>ы &amp; о</b>тветы'],
  ['Цена (без НДС)*', '(без ндс)*', 'Цена <b>(без НДС)*</b>'],
  ['Мы &amp; они', 'amp', 'Мы &amp; они'],
  ['Мы &amp; они', '&', 'Мы <b>&amp;</b> они'],
  ['<i title="x > im">Имя</i>', 'im', '<i title="x > im">Имя</i>'],
  ['<img src="x" onerror="alert(1)">', '', '<img src="x" height="20" width="20">'],
])('%s, searched for "%s"', (title, search, html) => {
  expect(titleHtml({ title }, search)).toBe(html)
})

test('plain text isn’t read as HTML', () => {
  const person = { value: 1, title: 'Борис <b>Боб</b> & Ко', isText: true }
  expect(titleHtml(person, '<b>')).toBe('Борис <b>&lt;b&gt;</b>Боб&lt;/b&gt; &amp; Ко')
})

test('a search ignores tags in titles', () => {
  const options = [
    { value: 1, title: '<b>Продажи</b>' },
    { value: 2, title: 'Бюджет &amp; план' },
  ]
  expect(findByTitle('b', options)).toEqual([])
  expect(findByTitle('& ПЛАН', options)).toEqual([options[1]])
})
