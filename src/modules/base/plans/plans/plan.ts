import { toArray } from '@/core/portal/answer'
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
  /** Per cent, as everywhere in a plan; more than 100 is possible. */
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
  /** Everybody has one at most. */
  comments: DevelopmentPlanGoalComment[]
  developmentPlanBlocks: DevelopmentPlanBlock[]
}

export interface DevelopmentPlan {
  id: Id
  /** Whose plan it is. */
  userId: Id
  title: string
  status: PlanStatus
  deadlineAt?: string | number | null
  /** Its owner can't edit it; managers can. */
  isBlockedByApprove?: boolean
  sentForApproveAt?: TimeValue
  approvedAt?: TimeValue
  completedAt?: string | number | null
  resultComment?: string | null
  developmentPlanGoals: DevelopmentPlanGoal[]
}

const part = { title: '', progress: 0 }
/** The portal leaves out what is empty. */
export function readPlan(plan: DevelopmentPlan): DevelopmentPlan {
  return {
    ...plan,
    title: plan.title ?? '',
    developmentPlanGoals: toArray(plan.developmentPlanGoals, part).map((goal) => ({
      ...goal,
      comments: toArray(goal.comments, { user: {} }),
      developmentPlanBlocks: toArray(goal.developmentPlanBlocks, part).map((block) => ({
        ...block,
        developmentPlanActions: toArray(block.developmentPlanActions, part),
      })),
    })),
  }
}
