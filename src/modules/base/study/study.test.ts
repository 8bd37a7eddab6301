import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { setTexts } from '@/core/texts/texts'
import { answerWith } from '@/test-portal'
import { useStudyStore } from './store'
import { remarksOf, type StudyHint, type StudyItem } from './study'
import texts from './texts/ru.json'

setTexts('ru', 'modules', texts)
beforeEach(() => setActivePinia(createPinia()))

const hint = (name: string, count?: number): StudyHint => ({ name, data: { count } })

test.each<[type: string, status: string, hints: StudyHint[], remarks: string[]]>([
  ['lesson', 'none', [], []],
  ['lesson', 'none', [hint('verification_question')], ['Контрольный вопрос']],
  [
    'scorm',
    'none',
    [hint('verification_question'), hint('scorm_not_completed')],
    ['Курс SCORM не пройден'],
  ],
  ['scorm', 'success', [hint('scorm_not_completed')], ['Пройден']],
  ['dialog', 'none', [], []],
  [
    'test',
    'success',
    [hint('attempts_left', 1), hint('questions_count', 21), hint('attempts_count', 3)],
    ['Пройден', '21 вопрос', '3 попытки', 'осталась 1 попытка'],
  ],
])('shows the remarks of a %s with the status %s', (type, status, hints, remarks) => {
  expect(remarksOf({ id: 1, title: '', type, status, hints })).toEqual(remarks)
})

const item = (id: number): StudyItem => ({ id, title: `Урок ${id}`, type: 'lesson' })
const page = (ids: number[], currentPage = 1) => ({
  items: ids.map(item),
  pagination: { currentPage, totalPages: 2 },
})
const categories = { 0: { id: 'lesson', title: 'Уроки' }, 1: { id: 'test', title: 'Тесты' } }
const subjects = (...selected: number[]) => ({
  name: 'category',
  options: [1, 2].map((id) => ({ id, text: '', selected: selected.includes(id) })),
  value: selected,
})

test('the first answer sets the categories and fills the first one, also if two types share an id', async () => {
  const items = [item(1), { ...item(1), type: 'test' }]
  answerWith({ 'GET /api/v1/my_study': { data: { categories, data: { page: { items } } } } })
  const study = useStudyStore()
  await study.getItems({ category: '', page: 1 })
  expect(study.categories.map(({ id, list }) => [id, list.items.length])).toEqual([
    ['lesson', 2],
    ['test', 0],
  ])
  expect(study.activeCategory.id).toBe('lesson')
})

test('each page is requested with the filter; a late answer for the previous filter is ignored', async () => {
  let answerLate = () => {}
  const late = new Promise<void>((resolve) => {
    answerLate = resolve
  })
  const requests = answerWith({
    'GET /api/v1/my_study/lesson': async ({ params }) => {
      const chosen: number[] = params?.category ?? []
      if (chosen[0] === 1) await late
      return { data: { categories, data: { page: page([1]), filters: [subjects(...chosen)] } } }
    },
    'GET /api/v1/my_study/lesson/page/2': { data: { data: page([3], 2) } },
  })
  const study = useStudyStore()
  study.openCategory('lesson')
  await study.getItems({ category: 'lesson', page: 1 })

  study.setFilter({ category: 'lesson', name: 'category', ids: [1] })
  const previous = study.getItems({ category: 'lesson', page: 1 })
  study.setFilter({ category: 'lesson', name: 'category', ids: [2] })
  await study.getItems({ category: 'lesson', page: 1 })
  answerLate()
  await previous
  expect(study.activeCategory.filters?.category?.value).toEqual([2])

  await study.getItems({ category: 'lesson', page: 2 })
  expect(requests.at(-1)?.params).toEqual({ category: [2] })
})
