import { sameId, type Id } from '@/core/store/entities'
import type { Assessment, AssessmentPerson } from './assessment'

/** Whose list it is, and who looks at it. */
export interface EvaluatorsOf {
  assessmentId: Id
  userId: Id
  /** 'team': a head looks at a subordinate's list. */
  scheme?: 'common' | 'team'
  isAdmin?: boolean
  /** With those who refused. */
  showCanceled?: boolean
}

/** Who evaluates a person in a campaign. */
export interface EvaluatorsForm {
  user: AssessmentPerson
  assessment: Assessment
  /** Before any choice, those whom the portal proposes. */
  evaluators: AssessmentPerson[]
  head?: AssessmentPerson | null
  /** Those among whom the person may choose. */
  heads?: AssessmentPerson[] | null
  /** None: null or 0. */
  maxEvaluators?: number | null
  /** After sending: the portal has taken the list. */
  valid?: boolean
}

/** They have answered: nobody takes them off the list. */
export const isCompleted = ({ status }: AssessmentPerson) => status === 'completed'

const hasId = (people: readonly AssessmentPerson[], id: Id) =>
  people.some((person) => sameId(person.id, id))

/** Several lists as one; of a person's records the first stays. */
export function joinPeople(...lists: (readonly AssessmentPerson[])[]): AssessmentPerson[] {
  const all: AssessmentPerson[] = []
  for (const person of lists.flat()) if (!hasId(all, person.id)) all.push(person)
  return all
}

/** The list after a choice: who stays keeps their place, the new ones follow. */
export const applyChoice = (
  list: readonly AssessmentPerson[],
  chosen: readonly AssessmentPerson[],
): AssessmentPerson[] =>
  joinPeople(
    list.filter((person) => isCompleted(person) || hasId(chosen, person.id)),
    chosen,
  )
