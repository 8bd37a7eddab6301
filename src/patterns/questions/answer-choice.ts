import { computed } from 'vue'
import type { Id } from '@/core/store/entities'
import { afterTap, isChosen, type ChoiceOption } from '@/ui/inputs/choices/choice'
import { chosenIds, type AnswerOption, type AnswerValue, type Question } from './question'

export interface ChoiceProps {
  question: Question
  value?: AnswerValue
  disabled?: boolean
}

/** The options of a question and which are chosen, for every way to show them. */
export function useAnswerChoice(props: ChoiceProps, change: (ids: Id[]) => void) {
  const chosen = computed(() => chosenIds(props.question, props.value))
  const options = computed(() =>
    (props.question.answers ?? []).map((answer): ChoiceOption & { answer: AnswerOption } => ({
      value: answer.id,
      title: answer.text ?? '',
      answer,
    })),
  )
  return {
    chosen,
    options,
    isChosen: (option: ChoiceOption) => isChosen(chosen.value, option),
    tap: (option: ChoiceOption) =>
      change(
        chosenIds(
          props.question,
          afterTap(option, options.value, chosen.value, props.question.multiple),
        ),
      ),
  }
}
