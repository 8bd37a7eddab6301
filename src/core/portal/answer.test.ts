import { expect, test } from 'vitest'
import { asSent, coerceTo, formatted, normalizeAnswer, setDeletedName, withId } from './answer'

setDeletedName(() => 'Пользователь удалён')

test.each([
  [
    'a list with gaps',
    { items: { 0: { id: 1 }, 2: { id: 3 } } },
    { items: [{ id: 1 }, { id: 3 }] },
  ],
  [
    'an empty list',
    { tags: null, links: {}, childrens: '' },
    { tags: [], links: [], childrens: [] },
  ],
  [
    'line breaks',
    { text: 'Чай<br />\r\nкофе', rows: ['Чай\r\nкофе'] },
    { text: 'Чай<br />\nкофе', rows: ['Чай\nкофе'] },
  ],
  ['empty rows', { members: [null, [], { id: 1 }] }, { members: [{ id: 1 }] }],
  [
    'a record or a number under the name of a list',
    { users: { items: null }, materials: 5 },
    { users: { items: [] }, materials: 5 },
  ],
  [
    'null where a list or a record is possible',
    { history: null, comments: null },
    { history: null, comments: null },
  ],
  [
    'an empty record',
    { quiz: [], rulesFile: [], scorm: { id: 5 } },
    { quiz: null, rulesFile: null, scorm: { id: 5 } },
  ],
  [
    'texts',
    { title: 2024, name: null, text: [], texts: [1941, 'Май'] },
    { title: '2024', name: '', text: '', texts: ['1941', 'Май'] },
  ],
  [
    'titles and names with markup',
    { user: { fullName: 'O&#039;Нил' }, title: '<b>Чай</b> &amp; кофе', label: 'План < 5' },
    {
      user: { fullName: "O'Нил", fullNameHtml: 'O&#039;Нил' },
      title: 'Чай & кофе',
      titleHtml: '<b>Чай</b> &amp; кофе',
      label: 'План < 5',
    },
  ],
  [
    'people without a name',
    [
      { firstName: 'Анна', lastName: 'Ким', deleted: '1' },
      { name: null, deleted: 1 },
      { name: 'Илья', deleted: true },
      { title: 'План.pdf', deleted: true },
    ],
    [
      { firstName: 'Анна', lastName: 'Ким', deleted: true, name: 'Анна Ким' },
      { name: 'Пользователь удалён', deleted: true },
      { name: 'Илья', deleted: true },
      { title: 'План.pdf', deleted: true },
    ],
  ],
  [
    'counts',
    { count: '20', membersCount: null, stageNumber: '' },
    { count: 20, membersCount: 0, stageNumber: 0 },
  ],
  ['a flag under the name of a number', { new: 'false', inRisk: '0' }, { new: false, inRisk: 0 }],
  [
    'unknown numbers',
    { score: null, gameLimit: null, percent: '85%' },
    { score: null, gameLimit: null, percent: '85%' },
  ],
  [
    'ids, alone and in lists',
    { id: '12', userId: '7', tag_ids: ['5', 6], answers: ['3'], contextId: '007', uuid: '8' },
    { id: 12, userId: 7, tag_ids: [5, 6], answers: [3], contextId: '007', uuid: '8' },
  ],
  [
    'flags by name',
    {
      disabled: '0',
      selected: 1,
      correct: 0,
      active: '',
      canEdit: '1',
      canSubmit: null,
      canceled: '0',
    },
    {
      disabled: false,
      selected: true,
      correct: false,
      active: false,
      canEdit: true,
      canSubmit: null,
      canceled: '0',
    },
  ],
  [
    'other values under the name of a flag',
    { result: 'win', answered: [1], draft: { id: 1 }, selected: 5 },
    { result: 'win', answered: [1], draft: { id: 1 }, selected: 5 },
  ],
  [
    'answers by question id',
    { answers: { 12: ['a'], 13: null } },
    { answers: { 12: ['a'], 13: null } },
  ],
  [
    'answers as options',
    { answers: { 0: { id: 5 }, 1: null, 2: { id: 7 } } },
    { answers: [{ id: 5 }, { id: 7 }] },
  ],
  [
    'more flags',
    { deleted: '0', editable: 0, isNew: '1', canEdit: '', active: 1, messenger: null },
    { deleted: false, editable: false, isNew: true, canEdit: false, active: true, messenger: null },
  ],
  [
    'rows within rows',
    { blocks: { 1: { questions: { 4: { score: '3' } } } } },
    { blocks: [{ questions: [{ score: 3 }] }] },
  ],
])('normalizes %s', (_, sent, expected) => expect(normalizeAnswer(sent)).toEqual(expected))

test('the markup of a title is kept until the title changes', () => {
  const sent = normalizeAnswer({ title: '<b>Чай</b>' })
  expect([asSent(sent, 'title'), formatted(sent, 'title')]).toEqual(['<b>Чай</b>', '<b>Чай</b>'])
  const changed = { ...sent, title: 'Тег <p>' }
  expect([asSent(changed, 'title'), formatted(changed, 'title')]).toEqual([
    'Тег <p>',
    'Тег &lt;p&gt;',
  ])
})

test('a record gets the types of its example', () => {
  const example = {
    title: '',
    price: 0,
    isNew: false,
    isOpen: true,
    isShown: true,
    tags: [] as string[],
    votes: { count: 0, vote: 0 },
    status: null,
  }
  const sent = {
    title: 5,
    price: '30',
    isNew: '0',
    isOpen: null,
    tags: { 1: 'a' },
    votes: { count: '3' },
    status: [],
  }
  const expected = {
    title: '5',
    price: 30,
    isNew: false,
    isOpen: false,
    isShown: true,
    tags: ['a'],
    votes: { count: 3, vote: 0 },
    status: null,
  }
  expect(coerceTo<unknown>(example, sent)).toEqual(expected)
  expect(coerceTo<unknown>(example, { title: null, price: null, votes: 5, extra: 1 })).toEqual({
    ...example,
    extra: 1,
  })
  for (const empty of [null, [], { price: '' }])
    expect(coerceTo<unknown>(example, empty)).toEqual(example)
})

test('a record without an id gets the requested one; a missing record throws', () => {
  expect([withId({ id: 5, title: 'A' }, 'zx1'), withId({ id: null, title: 'A' }, 'zx1')]).toEqual([
    { id: 5, title: 'A' },
    { id: 'zx1', title: 'A' },
  ])
  const { post } = normalizeAnswer({ post: null })
  for (const none of [null, undefined, [], post])
    expect(() => withId(none as never, 5)).toThrow('record')
})
