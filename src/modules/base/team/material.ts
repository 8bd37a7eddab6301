import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'

/** A member's material. Quests and plans contain others. */
export interface TeamMemberMaterial {
  id: Id
  /** 'quest', 'plan', 'test', 'lesson', 'dialog'; inside others 'quest.lesson' or 'plan.course'. */
  type: string
  title: string
  status: string
  percent?: number
  /** Seconds since 1970, as the next two. */
  assignDate?: number | string | null
  deadlineDate?: number | string | null
  completeDate?: number | string | null
  /** Added after the quest or plan had been completed. */
  new?: boolean
  withIssues?: boolean
  /** For a quest's lesson: the lesson itself. */
  realEntity?: { id: Id }
  childrens?: TeamMemberMaterial[]
}

export interface MaterialCategory {
  name: string
  title: string
  issuesCount: number
}

/** Materials of different kinds may have the same id, so rows have their own. */
export interface MaterialRow {
  id: string
  material: TeamMemberMaterial
}

/** "quest.lesson" is a lesson of a quest. */
const kindOf = ({ type }: TeamMemberMaterial) => type.split('.').at(-1)!
const isInside = ({ type }: TeamMemberMaterial) => type.includes('.')

const kindIcons: Record<string, string> = {
  quest: 'quest-map',
  plan: 'book-open-variant',
  test: 'checkbox-marked',
  lesson: 'file',
  event: 'calendar-text',
  task: 'pen',
  dialog: 'dialog',
}
export const materialIcon = (material: TeamMemberMaterial) => kindIcons[kindOf(material)]

const texts = 'team.components.qv-team-member-material-template-item'
const namedKinds = ['lesson', 'test', 'task', 'event']

/** The kind's name for a material inside another. On the top level the category says it. */
export function kindName(material: TeamMemberMaterial): string {
  const kind = kindOf(material)
  return isInside(material) && namedKinds.includes(kind)
    ? t(`${texts}.material_type_name_${kind}`)
    : ''
}

const statuses: Record<string, { text: string; look: 'neutral' | 'good' | 'bad' }> = {
  none: { text: `${texts}.material_status_none`, look: 'neutral' },
  in_progress: { text: `${texts}.material_status_in_progress`, look: 'neutral' },
  completed: { text: `${texts}.material_status_success`, look: 'good' },
  failed: { text: `${texts}.material_status_failed`, look: 'bad' },
  expired: { text: `${texts}.material_status_expired`, look: 'bad' },
  review: { text: 'tests.components.qv-test-full-info.on_review_status', look: 'neutral' },
}

/** Text and colour of the status, as "45% In progress". */
export function materialStatus({ status, percent = 0 }: TeamMemberMaterial) {
  const caption = Object.hasOwn(statuses, status) ? statuses[status] : undefined
  if (!caption) return undefined
  const text = t(caption.text)
  return { look: caption.look, text: percent > 0 ? `${percent}% ${text}` : text }
}

/** Text for a material that was added after the quest or plan was completed. */
export function newsOf({ type, new: isNew }: TeamMemberMaterial): string {
  if (!isNew) return ''
  if (type === 'quest' || type === 'quest.stage')
    return t('quests.components.qv-quest-student-card.informer')
  if (type.startsWith('quest'))
    return t('quests.components.qv-quest-student-stage-card-lesson.informer')
  if (type === 'plan' || type === 'plan.course') return t('plan.views.Plan.informer')
  if (type.startsWith('plan')) return t('plan.components.qv-plan-full-materials-list.informer')
  return ''
}

/** The parts that are listed below a quest or plan. */
export function shownParts({ type, childrens = [] }: TeamMemberMaterial): TeamMemberMaterial[] {
  const shown = ['plan.lesson', 'plan.test', 'plan.course']
  return type === 'plan' ? childrens.filter((part) => shown.includes(part.type)) : childrens
}

/** Id of the lesson that a tap opens with the member's progress. */
export function lessonOf({ type, id, realEntity }: TeamMemberMaterial): Id | undefined {
  if (type === 'lesson') return id
  return type === 'quest.lesson' ? realEntity?.id : undefined
}

/** Adds numbers to the parts of quests and plans, as "2 stage. Onboarding" and "2.1. Welcome". */
export function withNumbers(material: TeamMemberMaterial): TeamMemberMaterial {
  const { type, childrens } = material
  const numbering = numberings[type]
  if (!numbering || !childrens) return material
  return {
    ...material,
    childrens: childrens.map((part, i) => {
      const isGroup = part.type === numbering.group
      return {
        ...part,
        title: isGroup
          ? `${i + 1}${t(numbering.word)}${part.title}`
          : numbering.single(i + 1, part),
        childrens:
          isGroup || type === 'quest'
            ? part.childrens?.map((child, k) => ({
                ...child,
                title: `${i + 1}.${k + 1}${numbering.point} ${child.title}`,
              }))
            : part.childrens,
      }
    }),
  }
}

const numberings: Record<
  string,
  {
    group: string
    word: string
    point: string
    single: (place: number, part: TeamMemberMaterial) => string
  }
> = {
  quest: {
    group: 'quest.stage',
    word: 'team.views.TeamMember.stage',
    point: '.',
    single: (_place, { title }) => title,
  },
  plan: {
    group: 'plan.course',
    word: 'team.views.TeamMember.course',
    point: '',
    single: (place, { title }) => `${place}. ${title}`,
  },
}
