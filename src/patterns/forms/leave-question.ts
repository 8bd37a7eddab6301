import { onScopeDispose } from 'vue'
import { onBeforeRouteLeave, type RouteLocationNormalized } from 'vue-router'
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

/** Signed out, by themselves or by a refused token, people find what they were writing when they are back. */
export const endsSession = ({ meta }: RouteLocationNormalized) => meta.layout === 'auth-layout'

/**
 * Whoever leaves the page while `isChanged` is asked first, whichever way they go: by the header, the
 * phone's "back", a link or a push. Returns the guard for other ways out, and whether somebody who is
 * being asked leaves.
 */
export function useLeaveQuestion(isChanged: () => boolean, question: () => LeaveQuestion) {
  let asking: Promise<boolean> | undefined

  async function mayLeave(to: RouteLocationNormalized): Promise<boolean> {
    if (endsSession(to) || !isChanged()) return true
    // A second push has closed the question about the first one: now it is about this one.
    if (await asking) return true
    asking = askToLeave(question())
    const leaves = await asking
    asking = undefined
    return leaves
  }
  onBeforeRouteLeave(mayLeave)
  return { mayLeave, isLeaving: async () => (await asking) === true }
}

/**
 * The page's draft goes with it when it is left on purpose, not when the session ends. Call it after the
 * question.
 */
export function discardOnLeave(discard: () => void): void {
  let isLeft = false
  onBeforeRouteLeave((to) => {
    if (!endsSession(to)) isLeft = true
  })
  // The words stay in view until the page has gone.
  onScopeDispose(() => isLeft && discard())
}
