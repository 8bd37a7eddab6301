import { computed } from 'vue'
import { escapeHtml } from '@/core/html/text'
import { sendQuery } from '@/core/offline/send-query'
import { useUsersStore } from '@/core/session/users'
import { sameId } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { useSending } from '@/patterns/forms/use-sending'
import { showConfirm } from '@/ui/windows/show-confirm'
import type { Community } from './community'
import { useCommunityStore } from './store'

const text = 'community.components.qv-community-header'

/** The user's membership of a community. */
export function useMembership(community: () => Community | undefined) {
  const users = useUsersStore()
  const store = useCommunityStore()
  const { isSending, send } = useSending()

  const state = computed(() => {
    const { leader, isUserCommunityMember } = community() ?? {}
    if (leader?.id !== undefined && sameId(leader.id, users.me.id)) return 'leader'
    return isUserCommunityMember ? 'member' : 'none'
  })

  /** A leader can't leave. Members are asked before they leave. */
  async function mayToggle({ title }: Community): Promise<boolean> {
    if (state.value === 'none') return true
    if (state.value === 'member') {
      return showConfirm({
        title: t(`${text}.closePopupHeader`),
        content: `${t(`${text}.closePopupText`).trimEnd()} <q>${escapeHtml(title)}</q>?`,
        ok: { title: t(`${text}.closePopupContinue`), theme: 'danger-dim' },
        cancel: { title: t(`${text}.closePopupCancel`) },
      })
    }
    await showConfirm({
      title: t(`${text}.closeLeaderPopupHeader`),
      content: t(`${text}.closeLeaderPopupText`),
      ok: { title: t(`${text}.closeLeaderPopupCancel`) },
      cancel: false,
    })
    return false
  }

  async function toggle() {
    const toggled = community()
    if (!toggled || isSending.value || !(await mayToggle(toggled))) return
    const { id, isUserCommunityMember: subscribed } = toggled
    const end = await send(() => sendQuery('post', store.communityToggle, { id, subscribed }))
    if (end !== 'sent') return
    const message = t(`${text}.${subscribed ? 'toastSuccessLeave' : 'toastSuccessJoin'}`)
    void showToast({ message, duration: 1500 })
    // The membership changes whether the user may write posts.
    sendQuery('get', store.getCommunityById, { id }).catch(() => {})
  }

  return { state, isSending, toggle }
}
