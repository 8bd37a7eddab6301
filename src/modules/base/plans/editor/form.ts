import type { Id } from '@/core/store/entities'
import { readDeadline, writeDeadline } from '../deadline'
import type { DevelopmentPlan } from '../plans/plan'

/** Removed parts stay in their lists: the portal identifies goals, blocks and actions by position. */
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

/** The portal's format. Removed parts are sent as empty records. */
export interface PlanData {
  id?: Id
  title: string
  deadlineAt: string | number
  developmentPlanGoals: object[]
}

export const present = <Item extends Part>(items: readonly Item[]) =>
  items.filter(({ isRemoved }) => !isRemoved)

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

/** Every part has a title, and no list of goals, blocks or actions is empty. */
export function isComplete({ title, deadline, goals }: PlanForm): boolean {
  const all = <Item extends Part>(items: readonly Item[], isFilled: (item: Item) => boolean) =>
    present(items).length > 0 && present(items).every((item) => item.title.trim() && isFilled(item))
  return (
    Boolean(title.trim() && deadline) &&
    all(goals, ({ blocks }) => all(blocks, ({ actions }) => all(actions, () => true)))
  )
}

/** `plan` is the edited plan. An unchanged deadline is sent back as it came. */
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
