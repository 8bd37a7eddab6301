import { formatNumber, plural, t, textIfKnown } from '@/core/texts'
import { attemptsLeft, type TestRecord, type TestSession } from './test'

const pictures: Partial<Record<string, string>> = {
  success: 'success-screen',
  review: 'success-screen',
  fail: 'fail-screen',
}

/** What a result is told by. `test` knows the best attempt, which needn't be this one. */
export function verdictOf({ status, percent, scoreTotal = 0 }: TestSession, test: TestRecord) {
  const text = 'tests.components.qv-test-completed'
  const isFlawed = status === 'success' && (percent ?? 100) < 100
  return {
    picture: pictures[status],
    title: textIfKnown(`${text}.${isFlawed ? 'mid_success' : status}_title`) || test.title,
    points: status === 'success' ? scoreTotal : 0,
    description: describe(),
  }

  function describe(): string {
    const { scoreFull, threshold } = test
    const isBetterPossible = status === 'success' && (test.status.percent ?? 100) < 100
    // Nobody is asked to try again who can't.
    const isLast = attemptsLeft(test) === 0
    if (isLast && status === 'fail') {
      return t('tests.components.qv-test-full-info.attempts_exhausted')
    }
    if (isBetterPossible && scoreFull && !isLast) {
      const promise = t(`${text}.less_then_100_description`, { n: formatNumber(scoreFull) })
      return `${promise}${plural('tests.basic.points_word_variants', scoreFull)}.`
    }
    if (isBetterPossible && (threshold || isLast)) {
      return t('tests.components.qv-test-result-header.test_result_good_success_subtext')
    }
    return textIfKnown(`${text}.${status}_description`)
  }
}
