import { expect, test } from 'vitest'
import ru from './texts/ru.json'
import { setTexts } from '@/core/texts/texts'
import { lessonOf, shownParts, withNumbers, type TeamMemberMaterial } from './material'
import { departmentOf, teamMembers } from './team'

const material = (type: string, childrens?: TeamMemberMaterial[]): TeamMemberMaterial => ({
  id: 5,
  type,
  title: type,
  status: 'none',
  childrens,
})
const titles = ({ title, childrens }: TeamMemberMaterial): string[] => [
  title,
  ...(childrens ?? []).flatMap(titles),
]

test('parts of quests and plans are numbered, hidden parts included', () => {
  setTexts('ru', 'modules', ru)
  const stage = () => material('quest.stage', [material('quest.lesson'), material('quest.test')])
  expect(titles(withNumbers(material('quest', [stage(), stage()])))).toEqual([
    'quest',
    '1 этап. quest.stage',
    '1.1. quest.lesson',
    '1.2. quest.test',
    '2 этап. quest.stage',
    '2.1. quest.lesson',
    '2.2. quest.test',
  ])
  const plan = withNumbers(
    material('plan', [
      material('plan.dialog'),
      material('plan.course', [material('plan.lesson')]),
      material('plan.test'),
    ]),
  )
  expect(shownParts(plan).flatMap(titles)).toEqual([
    '2 курс. plan.course',
    '2.1 plan.lesson',
    '3. plan.test',
  ])
})

test.each([
  { type: 'lesson', lesson: 5 },
  { type: 'quest.lesson', lesson: 'l1' },
  { type: 'plan.lesson', lesson: undefined },
  { type: 'test', lesson: undefined },
])('a tap on a $type opens the lesson $lesson', ({ type, lesson }) => {
  expect(lessonOf({ ...material(type), realEntity: { id: 'l1' } })).toBe(lesson)
})

test('a card belongs to the department of its list, in joined lists to the member’s own', () => {
  teamMembers.put({ id: 1, departments: [{ id: 173, isHead: true }] })
  teamMembers.put({ id: 2, departments: [{ id: 173, isHead: false }] })
  const joined = { teamId: 0, isHead: false }
  const single = { teamId: 181, isHead: false }
  expect(departmentOf(teamMembers.get(1)!, joined)).toEqual({ teamId: 173, isHead: true })
  expect(departmentOf(teamMembers.get(1)!, single)).toBe(single)
  expect(departmentOf(teamMembers.get(2)!, joined)).toBe(joined)
})
