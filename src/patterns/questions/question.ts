import type { Id } from '@/core/store/entities'
import type { GalleryImage } from '@/ui/media/picture'
import type { SelectValue } from '@/ui/selects/option'

/** The full picture, alone or with its thumbnail. */
export type QuestionImage = string | GalleryImage

export interface AnswerOption {
  id: Id
  /** HTML, as every text of a question. */
  text?: string
  image?: QuestionImage | null
  /** Chosen from the start, until somebody has answered. */
  isActive?: boolean
}

/** What stands beside the answers that are to be matched with it. */
export type ComparisonItem = Pick<AnswerOption, 'id' | 'text' | 'image'>

/**
 * A question of whatever module:
 *
 * | type | its answer |
 * | --- | --- |
 * | standard (a list), button (chips), image (pictures) | the chosen ids, in the order of the options |
 * | evaluation | a number from 0 to 10, null when it is taken back |
 * | open (long), text (one line) | the text |
 * | matching, matching_image, matching_text, sorting | all ids in their order |
 */
export interface Question {
  type: string
  text?: string | null
  /** Several options may be chosen. */
  multiple?: boolean
  answers?: readonly AnswerOption[]
  texts?: readonly string[] | null
  comparisonList?: readonly ComparisonItem[] | null
}

/** An option afterwards. */
export interface GivenAnswer extends AnswerOption {
  selected?: boolean
  /** Null: nobody has judged it. Of an order: whether it stands in its place. */
  correct?: boolean | null
}

/** A question of the past. Typed answers stand among its options, orders as they were given. */
export interface AnsweredQuestion extends Question {
  answers: readonly GivenAnswer[]
}

export type AnswerValue = readonly Id[] | string | number | null

const kinds = `standard button image evaluation open text matching matching_image matching_text sorting`

/** A kind that came later than this app can still be answered: from its options, or in words. */
export function answerableType(
  { type, answers }: Pick<Question, 'type' | 'answers'>,
  known: readonly string[] = kinds.split(' '),
): string {
  if (known.includes(type)) return type
  return answers?.length ? 'standard' : 'open'
}

export const isOrder = ({ type }: Question) => type === 'sorting' || type.startsWith('matching')

/** Whether there is an answer to send. A 0 is one, and so is the order in which things stood. */
export function isAnswered({ type }: Question, value: AnswerValue | undefined): boolean {
  if (type === 'sorting' || typeof value === 'number') return true
  return Boolean(value?.length)
}

/** The chosen options; before the first tap those that the question brings along. */
export function chosenIds(
  { answers = [] }: Question,
  value: AnswerValue | readonly SelectValue[] | undefined,
): Id[] {
  const isChosen = ({ id, isActive }: AnswerOption) =>
    Array.isArray(value) ? value.includes(id) : isActive
  return answers.filter(isChosen).map(({ id }) => id)
}

export function comparisonOf({ texts, comparisonList }: Question): readonly ComparisonItem[] {
  return texts?.length ? texts.map((text, id) => ({ id, text })) : (comparisonList ?? [])
}

export function fullImage(image: QuestionImage | null | undefined): string | undefined {
  return (typeof image === 'object' ? image?.image : image) || undefined
}
