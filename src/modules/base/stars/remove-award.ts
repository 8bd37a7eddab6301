import { escapeHtml } from '@/core/html/text'
import { sendQuery } from '@/core/offline/send-query'
import { t } from '@/core/texts'
import { confirmAndRun } from '@/ui/windows/show-confirm'
import type { StarHistory } from './star'
import { useStarsStore } from './store'

/** Asks, then deletes the award. Resolves to whether it was deleted. */
export function removeAward({ id, reward }: StarHistory): Promise<boolean> {
  const text = 'stars.views.ModalRewardUser'
  const title = t(`${text}.delete_reward_title`)
  const doneText = `${t(`${text}.delete_reward`)} <q>${escapeHtml(reward.title)}</q> ${t(`${text}.delete_reward_successfully`)}`
  return confirmAndRun({
    title,
    content: t(`${text}.delete_reward_warning`),
    ok: { title: t(`${text}.delete_reward_accept`), theme: 'danger-dim' },
    cancel: { title: t(`${text}.delete_reward_cancel`) },
    run: () => sendQuery('post', useStarsStore().rewardDelete, id),
    done: { title, content: doneText, ok: { title: t(`${text}.delete_reward_close`) } },
  })
}
