import type { RouteLocationRaw } from 'vue-router'
import { currentPage, currentRouter, openAddress } from '@/core/router/current'
import { withExtras } from '@/core/router/extras'
import type { Id } from '@/core/store/entities'
import { dayjs } from '@/core/texts/dayjs'
import { formatDate, t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'

/**
 * What a material belongs to while it is studied: the plan or quest whose steps the user follows. It
 * travels in the address, so that it survives a reload.
 */
export interface MaterialContext {
  contextType?: string
  contextId?: string
  /** The stage of a quest. */
  stageId?: string
}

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

const pages: Record<string, (id: string) => { name: string; params: Record<string, string> }> = {
  lesson: (id) => ({ name: 'full-lesson', params: { id } }),
  test: (testId) => ({ name: 'full-test', params: { testId } }),
  task: (id) => ({ name: 'full-task', params: { id } }),
  event: (id) => ({ name: 'full-event', params: { id } }),
  dialog: (id) => ({ name: 'full-dialog', params: { id } }),
}

/** "lesson/lesson" and "lesson" are the same kind. */
export function kindOf(type: string): string {
  return type.split('/')[0] ?? ''
}

/** The page of a material; none for kinds that the app has no page for. */
export function materialPage(
  type: string,
  id: Id,
  context: MaterialContext = {},
): RouteLocationRaw | undefined {
  const page = pages[kindOf(type)]?.(String(id))
  if (!page || !currentRouter().hasRoute(page.name)) return undefined
  const query = Object.fromEntries(Object.entries(context).filter(([, value]) => value))
  return { ...page, query }
}

export type Direction = 'prev' | 'next'

/** Moves on within a plan or quest: the neighbour takes the place of the page, "back" leaves both. */
export function replaceByNeighbour(to: RouteLocationRaw, direction: Direction): void {
  const extras = {
    enter: direction === 'next' ? 'fadeInRight' : 'fadeInLeft',
    leave: 'fadeOut',
    scrollToSavePosition: true,
  }
  openAddress(withExtras(to, extras), { replace: true })
}

/** Why a neighbour can't be entered yet, with the day on which it opens. */
export function explainLock(opensAt?: dayjs.Dayjs): void {
  const text = 'components.qv-article-plan-navigation'
  const when = `${t(`${text}.alert_too_soon_material_status_message`)}`.replace(/<br ?\/?>/, '')
  void showNotice({
    header: t(`${text}.alert_locked_material_header`),
    message: opensAt
      ? `${when.trim()} ${formatDate(opensAt, 'LL')}.`
      : t(`${text}.alert_locked_material_status_message`),
    ok: t(`${text}.alert_locked_material_action_button`),
  })
}
