import type { Id } from '@/core/store/entities'
import type { GalleryImage } from '@/ui/media/picture'
import type { SelectValue } from '@/ui/selects/option'

/** Address of the picture, or the picture with its preview. */
export type QuestionImage = string | GalleryImage

export interface AnswerOption {
  id: Id
  /** HTML, like all texts of a question. Chips and pictures show it without formats and links. */
  text?: string
  image?: QuestionImage | null
  /** Chosen until the user has answered. */
  isActive?: boolean
}

/** An item that an answer is matched with. */
export type ComparisonItem = Pick<AnswerOption, 'id' | 'text' | 'image'>

/**
 * A question of any module:
 *
 * | type | answer |
 * | --- | --- |
 * | standard (a list), button (chips), image (pictures) | the chosen ids, in the order of the options |
 * | evaluation | a number from 0 to 10, null if cleared |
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

/** An option of an answered question. */
export interface GivenAnswer extends AnswerOption {
  selected?: boolean
  /** Null if it wasn't checked. For an order: whether it is in the right place. */
  correct?: boolean | null
}

/** An answered question. A typed answer is one of its options, an order is given by their order. */
export interface AnsweredQuestion extends Question {
  answers: readonly GivenAnswer[]
}

export type AnswerValue = readonly Id[] | string | number | null

const kinds = `standard button image evaluation open text matching matching_image matching_text sorting`

/**
 * Replaces a type that this version of the app doesn't know: by a choice from its options, or a text field.
 */
export function answerableType(
  { type, answers }: Pick<Question, 'type' | 'answers'>,
  known: readonly string[] = kinds.split(' '),
): string {
  if (known.includes(type)) return type
  return answers?.length ? 'standard' : 'open'
}

export const isOrder = ({ type }: Question) => type === 'sorting' || type.startsWith('matching')

/** Whether there is an answer to send: also a 0, and the initial order. */
export function isAnswered({ type }: Question, value: AnswerValue | undefined): boolean {
  if (type === 'sorting' || typeof value === 'number') return true
  return Boolean(value?.length)
}

/** The ids of the chosen options; before the first tap those with `isActive`. */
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
