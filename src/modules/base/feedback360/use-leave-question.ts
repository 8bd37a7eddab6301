import { onBeforeRouteLeave } from 'vue-router'
import { apiError } from '@/core/portal/api-error'
import { t } from '@/core/texts'
import { ask } from '@/ui/windows/ask'

/**
 * Whoever leaves the page is asked first, whichever way they go, unless it has done its work. `name`
 * is that of the text which tells what is lost.
 */
export function useLeaveQuestion(name: string, isDone: () => boolean): void {
  const text = 'feedback360.alerts'
  let isAsking = false

  onBeforeRouteLeave(async (to) => {
    // The session is over: nobody can save any more.
    if (to.meta.forAnon || isDone() || apiError.showErrorPage) return true
    if (isAsking) return false
    isAsking = true
    const leaves = await ask({
      title: t(`${text}.before_leave_rate.title`),
      content: t(`${text}.${name}.description`),
      ok: { title: t(`${text}.before_leave_rate.ok`), theme: 'danger-dim' },
      cancel: { title: t(`${text}.before_leave_rate.cancel`) },
    })
    isAsking = false
    return leaves
  })
}
