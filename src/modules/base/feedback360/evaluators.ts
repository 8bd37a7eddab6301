import { sameId, type Id } from '@/core/store/entities'
import type { Assessment, AssessmentPerson } from './assessment'

/** Identifies a list of evaluators and the view of it. */
export interface EvaluatorsQuery {
  assessmentId: Id
  userId: Id
  /** 'team': the user is the person's head. */
  scheme?: 'common' | 'team'
  isAdmin?: boolean
  /** Includes evaluators who refused. */
  showCanceled?: boolean
}

/** The evaluators of a person in a campaign. */
export interface EvaluatorsForm {
  user: AssessmentPerson
  assessment: Assessment
  /** The portal's suggestions until the list is first saved. */
  evaluators: AssessmentPerson[]
  head?: AssessmentPerson | null
  /** The heads to choose from. */
  heads?: AssessmentPerson[] | null
  /** No limit: null or 0. */
  maxEvaluators?: number | null
  /** In the answer to a saved list: the portal has accepted it. */
  valid?: boolean
}

/** Evaluators who have answered can't be removed. */
export const isCompleted = ({ status }: AssessmentPerson) => status === 'completed'

const hasId = (people: readonly AssessmentPerson[], id: Id) =>
  people.some((person) => sameId(person.id, id))

/** Joins lists without duplicates; the first record of a person stays. */
export function joinPeople(...lists: (readonly AssessmentPerson[])[]): AssessmentPerson[] {
  const all: AssessmentPerson[] = []
  for (const person of lists.flat()) if (!hasId(all, person.id)) all.push(person)
  return all
}

/** Applies a new choice: remaining people keep their order, new ones follow. */
export const applyChoice = (
  list: readonly AssessmentPerson[],
  chosen: readonly AssessmentPerson[],
): AssessmentPerson[] =>
  joinPeople(
    list.filter((person) => isCompleted(person) || hasId(chosen, person.id)),
    chosen,
  )
