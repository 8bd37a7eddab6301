import { formatNumber, plural, t, textIfKnown } from '@/core/texts'
import { attemptsLeft, type TestRecord, type TestSession } from './test'

const pictures: Partial<Record<string, string>> = {
  success: 'success-screen',
  review: 'success-screen',
  fail: 'fail-screen',
}

/** The texts and the picture of a result. `test.status` describes the best attempt, not this one. */
export function verdictOf(result: TestSession, test: TestRecord) {
  const { status, percent, questionsError, scoreTotal = 0 } = result
  const text = 'tests.components.qv-test-completed'
  // The percentage may be missing, or rounded up to 100.
  const hasMistakes = status === 'success' && ((percent ?? 100) < 100 || Boolean(questionsError))
  return {
    picture: pictures[status],
    title: textIfKnown(`${text}.${hasMistakes ? 'mid_success' : status}_title`) || test.title,
    points: status === 'success' ? scoreTotal : 0,
    description: describe(),
  }

  function describe(): string {
    const { scoreFull } = test
    const canImprove = status === 'success' && (test.status.percent ?? 100) < 100
    const isLast = attemptsLeft(test) === 0
    if (isLast && status === 'fail') {
      return t('tests.components.qv-test-full-info.attempts_exhausted')
    }
    if (canImprove && scoreFull && !isLast) {
      const promise = t(`${text}.less_then_100_description`, { n: formatNumber(scoreFull) })
      return `${promise}${plural('tests.basic.points_word_variants', scoreFull)}.`
    }
    if (hasMistakes) {
      return t('tests.components.qv-test-result-header.test_result_good_success_subtext')
    }
    return textIfKnown(`${text}.${status}_description`)
  }
}
