import type { Id } from '@/core/store/entities'

export interface ChoiceOption {
  value: Id
  /** HTML of the portal, unless `isText` says otherwise. */
  title: string
  isText?: boolean
  disabled?: boolean
  /** Whether a given answer is right; null or undefined if it wasn't checked. */
  correct?: boolean | null
}

/** Portals send the same id as 5 and as "5". */
export function isChosen(chosen: readonly Id[], { value }: ChoiceOption): boolean {
  return chosen.some((id) => String(id) === String(value))
}

/** The chosen values after a tap on an option, in the order of the options. */
export function afterTap(
  tapped: ChoiceOption,
  options: readonly ChoiceOption[],
  chosen: readonly Id[],
  multiple = false,
): Id[] {
  const wasChosen = isChosen(chosen, tapped)
  return options
    .filter((option) => (option === tapped ? !wasChosen : multiple && isChosen(chosen, option)))
    .map(({ value }) => value)
}

export type AnswerMark = 'chosen' | 'right' | 'wrong' | 'missed' | 'plain'

/** The mark of a given answer. "missed": right, but not chosen. */
export function markOf(isChosen: boolean, correct?: boolean | null): AnswerMark {
  if (!isChosen) return correct ? 'missed' : 'plain'
  return correct === true ? 'right' : correct === false ? 'wrong' : 'chosen'
}
