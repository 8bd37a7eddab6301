import { onScopeDispose } from 'vue'
import { onBeforeRouteLeave, type RouteLocationNormalized } from 'vue-router'
import { t } from '@/core/texts'
import { lossQuestion } from '@/ui/windows/loss-guard'
import { showConfirm } from '@/ui/windows/show-confirm'

export interface LeaveQuestion {
  title: string
  /** HTML. */
  content: string
  leave: string
  stay: string
}

export const askToLeave = ({ title, content, leave, stay }: LeaveQuestion) =>
  showConfirm({
    title,
    content,
    ok: { title: leave, theme: 'danger-dim' },
    cancel: { title: stay },
  })

/** The question for changes of a record, where its page or window has no text of its own. */
export const unsavedQuestion = (): LeaveQuestion => ({
  title: t('base.modals.unsaved.title'),
  content: t('base.modals.unsaved.text'),
  leave: t('base.modals.unsaved.leave'),
  stay: t('base.modals.unsaved.stay'),
})

/** The session ends: nothing is asked, and the draft is there after the next sign-in. */
export const endsSession = ({ meta }: RouteLocationNormalized) => meta.layout === 'auth-layout'

/**
 * Asks before a page with changes is left, by the header, the phone's "back", a link or a push. Returns the
 * guard for other ways out, and `isLeaving` of `lossQuestion`.
 */
export function useLeaveQuestion(isChanged: () => boolean, question: () => LeaveQuestion) {
  const loss = lossQuestion(() => askToLeave(question()))
  const mayLeave = async (to: RouteLocationNormalized) =>
    endsSession(to) || !isChanged() || loss.mayLeave()
  onBeforeRouteLeave(mayLeave)
  return { mayLeave, isLeaving: loss.isLeaving }
}

/**
 * Deletes the page's draft when the user leaves, not when the session ends. Call it after `useLeaveQuestion`.
 */
export function discardOnLeave(discard: () => void): void {
  let isLeft = false
  onBeforeRouteLeave((to) => {
    if (!endsSession(to)) isLeft = true
  })
  // Not before: the page still shows the draft while it fades out.
  onScopeDispose(() => isLeft && discard())
}
