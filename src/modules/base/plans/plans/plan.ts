import { asSent, recordIn, toArray } from '@/core/portal/answer'
import type { UserAvatar } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import type { TimeValue } from '@/core/texts'

export type PlanStatus = 'in_development' | 'on_approvement' | 'in_process' | 'completed'

export interface CompetencyTag {
  id: Id
  name: string
}

export interface DevelopmentPlanAction {
  id: Id
  title: string
  /** In per cent, as everywhere in a plan; may exceed 100. */
  progress: number
}

export interface DevelopmentPlanBlock {
  id: Id
  title: string
  progress: number
  developmentPlanActions: DevelopmentPlanAction[]
}

export interface DevelopmentPlanGoalComment {
  id: Id
  user: {
    id: Id
    name: string
    post?: string
    avatar?: UserAvatar & { deleted?: boolean }
  }
  /** HTML. */
  text: string
  createdAt: TimeValue
  modifiedAt: TimeValue
}

export interface DevelopmentPlanGoal {
  id: Id
  title: string
  competence?: CompetencyTag | null
  progress: number
  /** At most one per person. */
  comments: DevelopmentPlanGoalComment[]
  developmentPlanBlocks: DevelopmentPlanBlock[]
}

export interface DevelopmentPlan {
  id: Id
  /** The plan's owner. */
  userId: Id
  title: string
  status: PlanStatus
  deadlineAt?: string | number | null
  /** Locked for its owner, not for managers. */
  isBlockedByApprove?: boolean
  sentForApproveAt?: TimeValue
  approvedAt?: TimeValue
  completedAt?: string | number | null
  resultComment?: string | null
  developmentPlanGoals: DevelopmentPlanGoal[]
}

const part = { title: '', progress: 0 }
const asTyped = <Part extends { title: string }>(row: Part) => ({
  ...row,
  title: asSent(row, 'title'),
})

/** Fills in empty fields, which the portal leaves out. */
export function readPlan(plan: DevelopmentPlan): DevelopmentPlan {
  return {
    ...plan,
    title: asSent(plan, 'title') ?? '',
    developmentPlanGoals: toArray(plan.developmentPlanGoals, part).map((goal) => ({
      ...asTyped(goal),
      competence: recordIn(goal.competence),
      comments: toArray(goal.comments, { user: {} }),
      developmentPlanBlocks: toArray(goal.developmentPlanBlocks, part).map((block) => ({
        ...asTyped(block),
        developmentPlanActions: toArray(block.developmentPlanActions, part).map(asTyped),
      })),
    })),
  }
}
