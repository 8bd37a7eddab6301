import type { RouteLocationRaw } from 'vue-router'
import { currentPage, openAddress } from '@/core/router/current'
import { withState } from '@/core/router/navigation-state'
import type { Id } from '@/core/store/entities'
import { dayjs } from '@/core/texts/dayjs'
import { formatDate, t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'

/**
 * What a material belongs to while it is studied: the plan or quest whose steps the user follows. It
 * travels in the address, so that it survives a reload.
 */
export type MaterialContext = {
  contextType?: string
  contextId?: string
  /** The stage of a quest. */
  stageId?: string
}

/** Goes with every material that is opened from a plan or quest: it counts there and leads on in it. */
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
 * Moves on within a plan or quest: the neighbour takes the place of the page, "back" leaves both.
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
  openAddress(withState(to, state), { replace: true })
}

/** Why a material can't be entered yet, with the day on which it opens. */
export function explainLock(
  opensAt?: dayjs.Dayjs,
  /** A module's own words for it, by the same names. */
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
