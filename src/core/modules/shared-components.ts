import type { Component } from 'vue'
import type { Id } from '@/core/store/entities'
import { useModulesStore } from './modules'
import { appModules } from './registry'

/**
 * Components that modules share with others, by name; `answer` is the result of a window. Modules add their
 * own by `declare module '@/core/modules/shared-components'`.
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

/** `evenIfClosed`: the component is available while the portal has the module's pages closed. */
export type ModuleSharedComponents = {
  [Name in SharedComponentName]?: ComponentLoader | { load: ComponentLoader; evenIfClosed: true }
}

/** Finds the code of a shared component; undefined while its module is closed. Reactive. */
export function findSharedComponent(name: SharedComponentName): ComponentLoader | undefined {
  for (const { name: owner, sharedComponents } of appModules()) {
    const component = sharedComponents?.[name]
    if (!component) continue
    if (typeof component !== 'function') return component.load
    return useModulesStore().getModulesAccessByName(owner) ? component : undefined
  }
  return undefined
}

/** Whether a shared component is available to the user. Reactive. */
export function hasSharedComponent(name: SharedComponentName): boolean {
  return findSharedComponent(name) !== undefined
}

/** The item whose comments the window shows. */
export interface CommentedItem {
  articleId?: Id
  /** "lesson", "news", "blogs", "pulse", "community", "dialogs", "event" … */
  articleType?: string
  /** The community of a post. */
  articleParentId?: Id
}

export interface CommentsWindowProps extends CommentedItem {
  /** The item's summary of its comments; `model` and `id` identify them. */
  commentsData?: { count: number; url: string; model?: string; id?: Id }
}

/** Where the messenger opens: by default at the list of chats. */
export interface MessengerRequest {
  /** The person to write to. */
  userId?: Id
  chatId?: Id
  /** The chat opens at its new messages, or at this one. */
  chatData?: { new?: unknown; lastMessageId?: Id | null }
}

export interface MessengerButtonProps {
  /** The person to write to; by default the list of chats opens. */
  userId?: Id
  /** An icon with the number of unread messages. */
  isHeaderButton?: boolean
  widthClass?: string
  size?: string
  theme?: string
  /** "social": an icon without a background that fills its container. */
  customTheme?: 'white-outline' | 'social'
  disabled?: boolean
}

/** The review at the end of a lesson, task, event, quest or stage. */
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
  /** Points for the review. */
  feedbackReward?: number
  recievedFeedbackReward?: boolean
  /** The user has given a score. */
  onMaterialReviewAnswered?: () => unknown
  /** The user has answered the last question. */
  onQuizAnswered?: () => unknown
}

export interface RewardsButtonProps {
  /** A plan, quest or stage. */
  article: object
  /** "questStudent" explains each kind of points. */
  specificType?: string
  isStage?: boolean
}

/** The button for joining the online meeting of an event in a quest. */
export interface QuestMeetingProps {
  article: { startDate?: string; meeting?: { type?: string; url?: string } | null }
}
