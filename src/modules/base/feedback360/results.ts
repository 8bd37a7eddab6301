import { formatNumber, textIfKnown } from '@/core/texts'
import type { Assessment, AssessmentPerson } from './assessment'

/** The average rate by a kind of evaluator: "user", "collegue", "head" … */
export interface RateValue {
  type: string
  value: number
}

/** Kinds without a text of the app show the portal's name. */
export const evaluatorName = (type: string) => textIfKnown(`feedback360.evaluator.${type}`) || type

export interface QuestionResult {
  title: string
  /** 'scale'; all others have texts as answers. */
  type: string
  totalValue?: number | null
  values?: RateValue[] | null
  /** Texts by kind of evaluator. */
  answers?: Record<string, string[]> | null
}

export interface Competency {
  title: string
  totalValue?: number | null
  values?: RateValue[] | null
  questions?: QuestionResult[] | null
}

export interface RateScale {
  scaleQuestionMinValue: number
  scaleQuestionMaxValue: number
}

/** The results of a person's evaluation. All averages come from the portal. */
export interface AssessmentResult {
  results: {
    assessment: Assessment
    user: AssessmentPerson
    /** A record by id, or a list. */
    competencies: Record<string, Competency> | Competency[]
  }
  statistics: { totalValue?: number | null; values?: RateValue[] | null }
  configuration: RateScale
}

/** A rate in the format of the user's language, such as "3,7". */
export const rateText = (rate?: number | null): string =>
  rate === null || rate === undefined ? '' : formatNumber(Number(rate))

/** Colours of rates above these shares of the scale's maximum. */
const colours: [above: number, colour: string][] = [
  [0.9, 'success'],
  [0.7, 'primary'],
  [0.5, 'orange'],
  [0.3, 'yellow'],
]

export function rateBar(rate: number, scale: RateScale): { percent: number; colour: string } {
  const { scaleQuestionMinValue: min, scaleQuestionMaxValue: max } = scale
  const share = max > min ? Math.round((100 * (rate - min)) / (max - min)) : 0
  const colour = colours.find(([above]) => rate > above * max)?.[1] ?? 'danger'
  return { percent: Math.min(100, Math.max(0, share)), colour: `var(--qv-color-${colour}-500)` }
}

const rings: [above: number, from: string, to: string][] = [
  [0.7, '#20e281', '#2bcebf'],
  [0.3, '#dddd43', '#c1e73e'],
  [0, '#f60505', '#fb4c4c'],
]

/** The filled share of the ring, from 0 to 1, and its gradient. */
export function rateRing(rate: number, max: number): { share: number; from: string; to: string } {
  const [, from, to] = rings.find(([above]) => rate > above * max) ?? rings.at(-1)!
  return { share: max > 0 ? Math.min(1, Math.max(0, rate / max)) : 0, from, to }
}
