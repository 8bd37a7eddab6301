import { computed, ref } from 'vue'
import { showError } from '@/core/portal/show-error'
import { sendQuery } from '@/core/offline/send-query'
import { trackPage } from '@/core/router/current'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import type { ActionItem } from '@/ui/windows/action'
import { showConfirm, confirmAndRun } from '@/ui/windows/show-confirm'
import { openWindow } from '@/ui/windows/open-window'
import { showResultAlert } from '@/ui/windows/show-alert'
import type { PersonTabProps } from '../constants'
import { goals, type Goal } from './goal'
import type { GoalRight } from './rights'
import { usePlansGoalsStore } from './store'

interface GoalRow extends PersonTabProps {
  goal: Goal
  /** The goal that a key result belongs to. */
  parentId?: Id
  rights: readonly GoalRight[]
}

export function goalQuestion(name: 'complete' | 'delete_goal' | 'delete_keyresult') {
  const text = 'plans.goals.confirm'
  const buttons = name === 'complete' ? name : 'delete_keyresult'
  return {
    title: t(`${text}.${name}.title`),
    content: t(`${text}.${name}.content`),
    ok: {
      title: t(`${text}.${buttons}.ok`),
      theme: name === 'complete' ? undefined : ('danger-dim' as const),
    },
    cancel: { title: t(`${text}.${buttons}.cancel`) },
  }
}

/** The menu of a goal or key result, and its progress. */
export function useGoalActions(row: () => GoalRow) {
  const store = usePlansGoalsStore()
  /** The action in progress; the others are disabled meanwhile. */
  const running = ref<GoalRight>()
  const goalRef = () => ({ goalId: row().goal.id, parentId: row().parentId, userId: row().userId })

  async function runAction(right: GoalRight, run: () => Promise<unknown>) {
    running.value = right
    await run().catch(showError)
    running.value = undefined
  }

  const approve = () =>
    runAction('approve', async () => {
      const isOnPage = trackPage()
      await sendQuery('post', store.approveGoal, goalRef())
      const approved = 'plans.goals.confirm.goal_approved'
      showResultAlert({
        isOnPage,
        title: t(`${approved}.title`),
        content: t(`${approved}.content`),
        ok: { title: t(`${approved}.ok`) },
      })
    })

  async function edit(close: () => void) {
    close()
    const { goal, parentId, userId, listType, rights } = row()
    await openWindow(() => import('./QvPlansModalsGoalsEdit.vue'), {
      goalId: parentId ?? goal.id,
      keyResultId: parentId === undefined ? undefined : goal.id,
      userId,
      listType,
      allowDelete: rights.includes('delete'),
    })
  }

  /** The goal disappears from the list at once, and returns if the portal refuses. */
  async function complete(close: () => void) {
    close()
    if (!(await showConfirm(goalQuestion('complete')))) return
    const { goalId, userId } = goalRef()
    const finish = () => sendQuery('set', store.finishGoal, { goalId, userId }, { isDurable: true })
    await goals.change(goalId, { isCompleted: true }, finish)
  }

  async function remove(close: () => void) {
    close()
    const { parentId } = goalRef()
    await confirmAndRun({
      ...goalQuestion(parentId === undefined ? 'delete_goal' : 'delete_keyresult'),
      run: () => sendQuery('post', store.deleteGoal, goalRef()),
    })
  }

  const actions = computed<ActionItem<() => void>[]>(() =>
    (
      [
        ['approve', approve],
        ['edit', edit],
        ['complete', complete],
        ['delete', remove],
      ] as const
    )
      .filter(([right]) => row().rights.includes(right))
      .map(([right, onClick]) => ({
        id: right,
        title: t(`plans.goals.actions.${right}`),
        theme: right === 'delete' ? 'danger-dim' : undefined,
        loading: running.value === right,
        disabled: running.value !== undefined && running.value !== right,
        onClick,
      })),
  )

  /** A refused value is reverted. */
  function setProgress(progress: number) {
    const change = { ...goalRef(), progress }
    // Queued at once: `goals.change` would first wait for the answer to an earlier value.
    const sent = sendQuery('set', store.updateGoalProgress, change, { isDurable: true })
    return runAction('edit', () => goals.change(change.goalId, { progress }, () => sent))
  }

  return { actions, setProgress }
}
