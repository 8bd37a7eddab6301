import { formatNumber, plural, t } from '@/core/texts'
import type { TestRecord } from './test'

/** A number about a test with its caption. */
export interface TestInfoItem {
  iconName: string
  counter?: string | number
  description: string
  tone?: 'success' | 'fail'
}

const text = 'tests.components'

/** The limits of a test: questions, attempts, minutes and mistakes. */
export function conditionsOf(test: TestRecord): TestInfoItem[] {
  const { questionsCount, attemptsTotal, secondsTotal, errorsCount, status } = test
  const used = Math.min(status.attempts, attemptsTotal ?? 0)
  const minutes = Math.round(secondsTotal / 6) / 10
  return [
    questionsCount && {
      iconName: 'help-circle-outline',
      counter: questionsCount,
      description: plural('tests.basic.question_word_variants', questionsCount),
    },
    attemptsTotal && {
      iconName: 'refresh',
      counter: used ? `${used}/${attemptsTotal}` : attemptsTotal,
      description: plural('tests.basic.attempts_word_variants', attemptsTotal),
    },
    secondsTotal && {
      iconName: 'clock_outline',
      counter: formatNumber(minutes),
      // Russian uses the same word after fractions as after 2: "1,5 минуты".
      description: plural('tests.basic.minutes_count', Number.isInteger(minutes) ? minutes : 2),
    },
    errorsCount && {
      iconName: 'round-star-outline',
      counter: errorsCount,
      description: plural(`${text}.qv-test-previous-attempt.test_error_answer`, errorsCount),
    },
  ].filter((item) => typeof item === 'object' && item !== null)
}

/** The points for passing, and for passing without mistakes. */
export function rewardsOf(test: TestRecord): TestInfoItem[] {
  const reward = (isReceived: boolean, key: string) =>
    t(`${text}.qv-test-awards-block.${isReceived ? 'received' : key}`)
  return [
    test.score && {
      iconName: 'round-star-outline',
      counter: `+${formatNumber(test.score)}`,
      description: reward(test.scoreRewarded, 'passing'),
    },
    test.scoreFull && {
      iconName: 'trophy',
      counter: `+${formatNumber(test.scoreFull)}`,
      description: reward(test.scoreFullRewarded, 'full_passing'),
      tone: 'success' as const,
    },
  ].filter((item) => typeof item === 'object')
}

/** The best result; empty before the first attempt. */
export function resultsOf({ status }: TestRecord): TestInfoItem[] {
  const { status: state, percent, attempts } = status
  if (!attempts) return []
  const items: TestInfoItem[] = []
  if (typeof percent === 'number') {
    items.push({
      iconName: 'round-star-outline',
      counter: `${percent}%`,
      description: t(`${text}.qv-test-results-block.best_try`),
    })
  }
  if (state === 'success' || state === 'fail') {
    items.push({
      iconName: state === 'success' ? 'check' : 'close',
      description: t(`${text}.qv-test-results-block.${state}`),
      tone: state,
    })
  }
  return items
}

/** The time in days, hours and minutes, rounded up. */
export function formatWait(seconds: number): string {
  const minutes = Math.floor((seconds + 60) / 60)
  const parts: [name: string, count: number][] = [
    ['day', Math.floor(minutes / (24 * 60))],
    ['hour', Math.floor(minutes / 60) % 24],
    ['minute', minutes % 60],
  ]
  return parts
    .filter(([, count]) => count > 0)
    .map(([name, count]) => `${count} ${plural(`tests.basic.${name}_word_variants`, count)}`)
    .join(' ')
}
