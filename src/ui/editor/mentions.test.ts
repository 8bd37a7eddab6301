import { expect, test, vi } from 'vitest'
import { answerWith } from '@/test-portal'
import { mentionWord, profileLinksToMentions } from './mentions'
import { useTermStore } from './term'
import { videoEmbedAddress } from '../media/video'

test.each([
  ['Привет @и', ''],
  ['Привет @ив', 'ив'],
  ['@Соколова_Ан', 'Соколова_Ан'],
  ['Вторая строка\n@Өмү', 'Өмү'],
  ['почта anna@bereg', ''],
  ['@Иван пришёл', ''],
  ['@id57 (Анна) ', ''],
])('after "%s" people are searched by "%s"', (text, word) => {
  expect(mentionWord(text)).toBe(word)
})

test.each([
  [
    'Спасибо, <a class="user" href="/profile/57">Анна <b>Соколова</b></a>!<br>И <A HREF="/profile/8">Лев</A>',
    'Спасибо, @id57 (Анна Соколова)!<br>И @id8 (Лев)',
  ],
  ['<a href="/profile/5">&lt;b&gt;Ян</a>', '@id5 (&lt;b&gt;Ян)'],
  ['<a href="/news/5">Новость</a>', '<a href="/news/5">Новость</a>'],
])('%s is edited as %s', (html, edited) => {
  expect(profileLinksToMentions(html)).toBe(edited)
})

test('the answer to an older search is ignored', async () => {
  const answers: ((name: string) => void)[] = []
  answerWith({
    'GET /api/v1/user/search': () =>
      new Promise((resolve) => {
        answers.push((name) => resolve({ data: { items: [{ id: 1, name }] } }))
      }),
  })
  const term = useTermStore()
  const searches = ['ан', 'анна'].map((text) => term.getUsersByTerm(text))
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]!('Анна')
  answers[0]!('Антон')
  await Promise.all(searches)
  expect(term.users.map(({ name }) => name)).toEqual(['Анна'])
})

test.each([
  ['https://youtu.be/dQw4w9WgXcQ?t=5', 'https://www.youtube.com/embed/dQw4w9WgXcQ'],
  ['//www.YouTube.com/embed/a_b-C1', 'https://www.youtube.com/embed/a_b-C1'],
  ['https://m.youtube.com/watch?list=PL1&v=a_b-C1', 'https://www.youtube.com/embed/a_b-C1'],
  ['https://youtube.com/watch?list=PL1', undefined],
  ['https://vimeo.com/76979871', 'https://player.vimeo.com/video/76979871'],
  ['https://bereg.ru/76979871', undefined],
])('%s plays at %s', (link, player) => {
  expect(videoEmbedAddress(link)).toBe(player)
})
