import type { Component } from 'vue'
import type { Id } from '@/core/store/entities'
import { useModulesStore } from './modules'
import { appModules } from './registry'

/**
 * Windows and parts that a module sharedComponents to others, by name: `props` is what it takes, `answer` what
 * a window closes with. An owner adds its own by `declare module '@/core/modules/shared-components'`.
 */
export interface SharedComponents {
  'comments-window': { props: CommentsWindowProps; answer: { commentsTotal?: number } }
  'messenger-window': { props: MessengerRequest }
  'messenger-button': { props: MessengerButtonProps }
  'review-block': { props: ReviewBlockProps }
  'rewards-button': { props: RewardsButtonProps }
  'quest-meeting-button': { props: QuestMeetingProps }
  'home-banners': { props: object }
}

export type SharedComponentName = keyof SharedComponents
export type SharedComponentProps<Name extends SharedComponentName> = SharedComponents[Name]['props']
export type SharedWindowAnswer<Name extends SharedComponentName> = SharedComponents[Name] extends {
  answer: infer Answer
}
  ? Answer
  : unknown

export type ComponentLoader = () => Promise<{ default: Component }>

/** What a descriptor sharedComponents. `evenIfClosed` is for parts that don't depend on the module's own pages. */
export type ModuleSharedComponents = {
  [Name in SharedComponentName]?: ComponentLoader | { load: ComponentLoader; evenIfClosed: true }
}

/** The code of what is offered; nothing while its owner isn't built or is closed. Reactive. */
export function findSharedComponent(name: SharedComponentName): ComponentLoader | undefined {
  for (const { name: owner, sharedComponents } of appModules()) {
    const component = sharedComponents?.[name]
    if (!component) continue
    if (typeof component !== 'function') return component.load
    return useModulesStore().getModulesAccessByName(owner) ? component : undefined
  }
  return undefined
}

/** Whether there is such a window or part for this person. Reactive. */
export function hasSharedComponent(name: SharedComponentName): boolean {
  return findSharedComponent(name) !== undefined
}

/** What is commented, as the comments window and its button take it. */
export interface CommentedItem {
  articleId?: Id
  /** "lesson", "news", "blogs", "pulse", "community", "dialogs", "event" … */
  articleType?: string
  /** The community of a community's post. */
  articleParentId?: Id
}

export interface CommentsWindowProps extends CommentedItem {
  /** The item's own summary: `model` and `id` name the comments to load. */
  commentsData?: { count: number; url: string; model?: string; id?: Id }
}

/** Where the messenger opens; without anything at the list of chats. */
export interface MessengerRequest {
  /** The person to write to. */
  userId?: Id
  chatId?: Id
  /** Where the chat opens: at the new messages, or around this one. */
  chatData?: { new?: unknown; lastMessageId?: Id | null }
}

export interface MessengerButtonProps {
  /** The person to write to; without one the messenger opens at its list of chats. */
  userId?: Id
  /** For headers: an icon with the number of unread messages. */
  isHeaderButton?: boolean
  widthClass?: string
  size?: string
  theme?: string
  /** "social": a bare icon that fills its place. */
  customTheme?: 'white-outline' | 'social'
  disabled?: boolean
}

/** The review at the end of a lesson, task, event, quest or stage, as the portal sends it. */
export interface MaterialReviewQuiz {
  id?: Id
  questionsTotal?: number
  questionsCompleted?: number
  isCompleted?: boolean
  quizProgress?: { materialReviewProgress?: { score?: number } | null } | null
}

interface ReviewBlockProps {
  reviewQuiz: MaterialReviewQuiz
  /** The question above the faces. */
  title: string
  /** False shows a lock with `dummyText`. */
  availability: boolean
  dummyText?: string
  /** Points for the feedback. */
  feedbackReward?: number
  recievedFeedbackReward?: boolean
  /** The score was taken. */
  onMaterialReviewAnswered?: () => unknown
  /** The last question was answered. */
  onQuizAnswered?: () => unknown
}

export interface RewardsButtonProps {
  /** A plan, quest or stage with its rewards, mentors and description. */
  article: object
  /** "questStudent" tells what each kind of points is for. */
  specificType?: string
  isStage?: boolean
}

/** The way into the online meeting of an event that stands in a quest. */
export interface QuestMeetingProps {
  article: { startDate?: string; meeting?: { type?: string; url?: string } | null }
}
