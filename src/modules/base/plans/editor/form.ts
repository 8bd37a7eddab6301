import type { Id } from '@/core/store/entities'
import { readDeadline, writeDeadline } from '../deadline'
import type { DevelopmentPlan } from '../plans/plan'

/** What is removed keeps its place: the portal knows goals, blocks and actions by their positions. */
interface Part {
  title: string
  isRemoved?: boolean
}

export type ActionForm = Part

export interface BlockForm extends Part {
  actions: ActionForm[]
}

export interface GoalForm extends Part {
  competence?: Id
  blocks: BlockForm[]
}

export interface PlanForm {
  title: string
  /** As "2027-05-31". */
  deadline: string
  goals: GoalForm[]
}

/** A plan as the portal takes it; an empty record stands for a removed part. */
export interface PlanData {
  id?: Id
  title: string
  deadlineAt: string | number
  developmentPlanGoals: object[]
}

export const present = <Item extends Part>(items: readonly Item[]) =>
  items.filter(({ isRemoved }) => !isRemoved)

/** Most of what one learns comes from work, some from others, the rest from courses: a block each. */
export function newGoal(blockTitles: readonly string[]): GoalForm {
  return { title: '', blocks: blockTitles.map((title) => ({ title, actions: [] })) }
}

const dayOf = (plan: DevelopmentPlan) => readDeadline(plan.deadlineAt)?.format('YYYY-MM-DD') ?? ''

export function formOf(plan: DevelopmentPlan): PlanForm {
  return {
    title: plan.title,
    deadline: dayOf(plan),
    goals: plan.developmentPlanGoals.map(({ title, competence, developmentPlanBlocks }) => ({
      title,
      competence: competence?.id,
      blocks: developmentPlanBlocks.map(({ title, developmentPlanActions }) => ({
        title,
        actions: developmentPlanActions.map(({ title }) => ({ title })),
      })),
    })),
  }
}

/** Everything has a title, and nothing is empty: a plan has goals, these have blocks with actions. */
export function isComplete({ title, deadline, goals }: PlanForm): boolean {
  const all = <Item extends Part>(items: readonly Item[], isFilled: (item: Item) => boolean) =>
    present(items).length > 0 && present(items).every((item) => item.title.trim() && isFilled(item))
  return (
    Boolean(title.trim() && deadline) &&
    all(goals, ({ blocks }) => all(blocks, ({ actions }) => all(actions, () => true)))
  )
}

/** `plan` is the one that is edited. A deadline that wasn't touched goes back as it came. */
export function planData(form: PlanForm, plan?: DevelopmentPlan): PlanData {
  const write = <Item extends Part>(items: readonly Item[], parts: (item: Item) => object) =>
    items.map((item) => (item.isRemoved ? {} : { title: item.title.trim(), ...parts(item) }))
  const isSameDeadline = plan && form.deadline === dayOf(plan)
  return {
    id: plan?.id,
    title: form.title.trim(),
    deadlineAt: (isSameDeadline && plan.deadlineAt) || writeDeadline(form.deadline),
    developmentPlanGoals: write(form.goals, ({ competence, blocks }) => ({
      competence,
      developmentPlanBlocks: write(blocks, ({ actions }) => ({
        developmentPlanActions: write(actions, () => ({})),
      })),
    })),
  }
}
