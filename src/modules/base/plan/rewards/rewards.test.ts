import { expect, test } from 'vitest'
import { rewardsCaption, rewardsOf, type Rewards } from './rewards'

test('the button’s caption depends on the content', () => {
  const mentors = [{ id: 1 }]
  const certificate = { title: 'Сертификат' }
  const cases: [Rewards, string | undefined][] = [
    [{ score: 50 }, 'button_rewards_title'],
    [{ certificate }, 'button_rewards_title'],
    [{ mentors }, 'button_desc_title'],
    [{ scoreInTime: 5, text: 'О плане' }, 'button_desc_rewards_title'],
    // No rewards after a failure.
    [{ score: 50, text: 'О плане', status: { status: 'fail' } }, 'button_desc_title'],
    // These certificates don't count without other rewards.
    [{ certificateCompleted: certificate, certificateDeadline: certificate }, undefined],
    [{ score: 0, text: '', mentors: [], badges: null, certificate: {} }, undefined],
  ]
  expect(cases.map(([item]) => rewardsCaption(item))).toEqual(cases.map(([, caption]) => caption))
})

test('rewards are ordered; quests explain each kind of points', () => {
  const item: Rewards = {
    score: 21,
    scoreInTime: 2,
    scoreThreshold: 11,
    certificateDeadline: { title: 'Грамота' },
    badges: [{ title: 'Наставник', description: 'Помог новичкам', image: '' }],
  }
  expect(rewardsOf(item).map(({ title }) => title)).toEqual([
    '+11 баллов',
    '+21 балл',
    '+2 балла',
    'Грамота',
    'Наставник',
  ])
  const tips = rewardsOf(item, { isQuest: true, isStage: true }).map(
    ({ description }) => description,
  )
  expect(tips.slice(0, 2)).toEqual(['За прохождение квеста', 'За прохождение этапа на 100%'])
  expect(rewardsOf(item)[0]!.description).toBeUndefined()
})
