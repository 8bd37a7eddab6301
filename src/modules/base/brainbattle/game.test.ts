import { expect, test } from 'vitest'
import { answerWith } from '@/test-portal'
import { gamesMessage, noGameReason, type BrainbattleOpponents, type Limits } from './game'
import { useBrainbattleStore } from './store'

test.each<[name: string, limits: Limits, reason: string | undefined]>([
  ['no daily limit', { curUserGameLimit: 0, curUserGameLimitTotal: 0, gameLimit: 0 }, undefined],
  [
    'both have games left',
    { curUserGameLimit: 2, curUserGameLimitTotal: 3, gameLimit: 1 },
    undefined,
  ],
  [
    'the user has no games left',
    { curUserGameLimit: 0, curUserGameLimitTotal: 3, gameLimit: 0 },
    'user',
  ],
  [
    'the opponent has no games left',
    { curUserGameLimit: 2, curUserGameLimitTotal: 3, gameLimit: 0 },
    'opponent',
  ],
  ['the bot has no limit', { curUserGameLimit: 2, curUserGameLimitTotal: 3 }, undefined],
])('tells whether a new game is possible: %s', (_, limits, reason) => {
  const key = reason && `brainbattle.components.Tooltip.${reason}_games_are_over`
  expect(noGameReason(limits)).toBe(key)
})

test.each<[opponents: BrainbattleOpponents, picture: string | undefined, ...texts: unknown[]]>([
  [{}, 'points', 'playing_for_points'],
  [
    { gameLimit: 3, gameLimitTotal: 5, dayScoreLimit: 2, todayScoredSessionsLeft: 2 },
    'points',
    'games_available_today 3',
    'games_and_points 2',
  ],
  [
    { gameLimit: 1, gameLimitTotal: 5, dayScoreLimit: 4, todayScoredSessionsLeft: 4 },
    'points',
    'games_available_today 1',
    'games_and_points 1',
  ],
  [{ gameLimit: 3, gameLimitTotal: 5, dayScoreLimit: 0 }, 'ghost', 'games_available_today 3'],
  [
    { gameLimit: 3, gameLimitTotal: 5, dayScoreLimit: 2, scoreDisabled: true },
    'ghost',
    'games_available_today 3',
  ],
  [{ dayScoreLimit: 4, todayScoredSessionsLeft: 4 }, 'points', 'games_for_points_count 4'],
  [{ gameLimit: 0, gameLimitTotal: 5, dayScoreLimit: 2 }, undefined, 'games_are_over'],
  [{ gameLimit: 0, gameLimitTotal: 5, dayScoreLimit: 0 }, 'points', 'playing_for_points'],
  [{ todayScoredSessionsLeft: 4, scoreDisabled: true }, undefined],
])('the message about today’s games for %j', (opponents, picture, ...texts) => {
  const message = gamesMessage(opponents)
  expect(message?.picture).toBe(picture)
  expect(message?.texts.map((text) => text.join(' ')) ?? []).toEqual(texts)
})

test('an answered question has no time left', async () => {
  const question = { text: 'Когда завтрак?', timer: 20, answers: [{ id: 1, correct: true }] }
  const path = '/api/v1/brainbattle/session/301/question'
  answerWith({ [`POST ${path}`]: { data: { result: true, session: {}, question } } })
  const { postQuestionResult } = useBrainbattleStore()
  const answered = await postQuestionResult({ sessionId: 301, answerId: 1 })
  expect(answered.question.timer).toBe(0)
})
