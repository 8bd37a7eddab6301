import { expect, test } from 'vitest'
import { congratulationText, inGroups, withLineBreaks } from './birthday'

test.each([
  ['<p>С праздником!</p><p>Ваш склад</p>', 'С праздником!\nВаш склад'],
  ['<p>Один</p>\n\n<p>два&nbsp;</p>', 'Один\nдва '],
  [
    '<p class="a">Ура<br>ура <img class="smiles_element" src="/s/1.png"></p>\n',
    'Ура<br>ура <img class="smiles_element" src="/s/1.png">',
  ],
])('a congratulation written as %j is sent as %j', (html, text) => {
  expect(congratulationText(html)).toBe(text)
})

test('line breaks are shown, unless the text has paragraphs', () => {
  expect(withLineBreaks('Ура!\nВаш склад')).toBe('Ура!<br>Ваш склад')
  expect(withLineBreaks('Ура<br>ура\nМаша<br />\nПетя')).toBe('Ура<br>ура<br>Маша<br>Петя')
  expect(withLineBreaks('<p>Ура!</p>\n<p>Компания</p>')).toBe('<p>Ура!</p>\n<p>Компания</p>')
})

test('people are grouped by birthday, in the order of the first of each group', () => {
  const people = ['а 1', 'б 2', 'в 1']
  const days = inGroups(people, (person) => person.split(' ')[1]!)
  expect(days.map(({ items }) => items)).toEqual([['а 1', 'в 1'], ['б 2']])
})
