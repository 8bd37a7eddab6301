import type { RouteLocationRaw } from 'vue-router'
import { currentPage } from '@/core/router/current'
import { returnTo } from '@/core/router/go-back'
import { withState } from '@/core/router/navigation-state'
import type { Id } from '@/core/store/entities'
import { dayjs } from '@/core/texts/dayjs'
import { formatDate, t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'

/** The plan or quest from which a material was opened. It is part of the address, so a reload keeps it. */
export type MaterialContext = {
  contextType?: string
  contextId?: string
  /** The stage of a quest. */
  stageId?: string
}

/** The context of a material that is opened from a plan or quest: the result counts there. */
export const contextOf = (
  contextType: 'plan' | 'quest',
  contextId: Id,
  stageId?: Id,
): MaterialContext => ({
  contextType,
  contextId: String(contextId),
  ...(stageId !== undefined && { stageId: String(stageId) }),
})

/** The context of the page that is open. */
export function currentContext(): MaterialContext {
  const { query, params } = currentPage()
  const take = (name: keyof MaterialContext) => {
    const value = query[name] ?? params[name]
    return typeof value === 'string' && value ? value : undefined
  }
  return {
    contextType: take('contextType'),
    contextId: take('contextId'),
    stageId: take('stageId'),
  }
}

export type Direction = 'prev' | 'next'

/**
 * Opens the previous or next step in place of the current page, so that "back" returns to the plan or
 * quest.
 */
export function replaceByNeighbour(
  to: RouteLocationRaw,
  direction: Direction,
  scrollToSavePosition = false,
): void {
  const state = {
    enter: direction === 'next' ? 'fadeInRight' : 'fadeInLeft',
    leave: 'fadeOut',
    scrollToSavePosition,
  }
  returnTo(withState(to, state))
}

/** Tells the user why a material is locked, and the day on which it opens. */
export function explainLock(
  opensAt?: dayjs.Dayjs,
  /** A module's own texts, with the same keys. */
  { text = 'components.qv-article-plan-navigation', format = 'LL' } = {},
): void {
  const when = t(`${text}.alert_too_soon_material_status_message`)
  void showNotice({
    header: t(`${text}.alert_locked_material_header`),
    message: opensAt
      ? `${when}${formatDate(opensAt, format)}.`
      : t(`${text}.alert_locked_material_status_message`),
    ok: t(`${text}.alert_locked_material_action_button`),
  })
}
