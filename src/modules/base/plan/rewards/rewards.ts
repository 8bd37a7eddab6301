import type { UserAvatar, UserBadge } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import { formatNumber, t, wordFor } from '@/core/texts'

interface Certificate {
  title?: string
  description?: string
}

export interface Mentor {
  id: Id
  avatar?: UserAvatar
  name?: string
  deleted?: boolean
  post?: string
  email?: string
}

export interface Responsible {
  id?: Id
  avatar?: UserAvatar
  name?: string
  post?: string
  email?: string
  phone?: string
}

/** Rewards, mentors and description of a plan, quest or stage. */
export interface Rewards {
  score?: number
  scoreInTime?: number
  scoreThreshold?: number
  certificate?: Certificate | null
  certificateCompleted?: Certificate | null
  certificateDeadline?: Certificate | null
  badges?: (UserBadge & { id?: Id })[] | null
  mentors?: Mentor[] | null
  responsibles?: Responsible[] | null
  /** HTML. */
  text?: string | null
  /** With "fail" there are no rewards. `completed`: they are earned. */
  status?: { status?: string; completed?: boolean }
}

/** A missing certificate may come as an empty record or list. */
const exists = (certificate?: Certificate | null) =>
  Boolean(certificate && Object.keys(certificate).length > 0)

/** The text key of the button's caption; undefined without content. */
export function rewardsCaption(item: Rewards): string | undefined {
  const hasDescription = Boolean(item.mentors?.length || item.text)
  if (hasRewards(item)) return hasDescription ? 'button_desc_rewards_title' : 'button_rewards_title'
  return hasDescription ? 'button_desc_title' : undefined
}

/** `certificateCompleted` and `certificateDeadline` only add to other rewards. */
export function hasRewards(item: Rewards): boolean {
  const { status, badges, score, scoreInTime, scoreThreshold, certificate } = item
  if (status?.status === 'fail') return false
  const points = [score, scoreInTime, scoreThreshold].some((count) => (count ?? 0) > 0)
  return points || Boolean(badges?.length) || exists(certificate)
}

const text = 'rewarddescription.views.ModalRewardsDescription'

interface Reward {
  title: string
  description?: string
  points?: { count: number; color: string }
  picture?: string
  badge?: UserBadge
}

/** In the order of display. `isQuest` adds explanations of the points. */
export function rewardsOf(
  item: Rewards,
  { isQuest = false, isStage = false }: { isQuest?: boolean; isStage?: boolean } = {},
): Reward[] {
  const points = (count: number | undefined, color: string, tip: string): Reward[] => {
    if (!count) return []
    return [
      {
        title: `+${formatNumber(count)} ${wordFor(`${text}.score_word_value`, count)}`,
        description: isQuest ? t(`${text}.scoreTipTexts.${tip}`) : undefined,
        points: { count, color: `var(--qv-color-${color})` },
      },
    ]
  }
  const certificate = (record: Certificate | null | undefined, picture: string): Reward[] =>
    exists(record) ? [{ title: '', ...record, picture }] : []
  return [
    ...points(item.scoreThreshold, 'success-500', 'scoreThreshold'),
    ...points(item.score, 'blue-500', isStage ? 'score_stage' : 'score'),
    ...points(item.scoreInTime, 'orange-500', 'scoreInTime'),
    ...certificate(item.certificate, isStage ? 'certificate-stage' : 'certificate-100'),
    ...certificate(item.certificateCompleted, 'certificate-finish'),
    ...certificate(item.certificateDeadline, 'certificate-on-time'),
    ...(item.badges ?? []).map((badge) => ({
      title: badge.title,
      description: badge.description,
      badge,
    })),
  ]
}
