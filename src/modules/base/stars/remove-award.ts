import { escapeHtml } from '@/core/html/text'
import { sendQuery } from '@/core/offline/send-query'
import { t } from '@/core/texts'
import { confirmAndRun } from '@/ui/windows/show-confirm'
import type { StarHistory } from './star'
import { useStarsStore } from './store'

/** Asks first; true once the award is gone. */
export function removeAward({ id, reward }: StarHistory): Promise<boolean> {
  const words = 'stars.views.ModalRewardUser'
  const title = t(`${words}.delete_reward_title`)
  const gone = `${t(`${words}.delete_reward`)} <q>${escapeHtml(reward.title)}</q> ${t(`${words}.delete_reward_successfully`)}`
  return confirmAndRun({
    title,
    content: t(`${words}.delete_reward_warning`),
    ok: { title: t(`${words}.delete_reward_accept`), theme: 'danger-dim' },
    cancel: { title: t(`${words}.delete_reward_cancel`) },
    run: () => sendQuery('post', useStarsStore().rewardDelete, id),
    done: { title, content: gone, ok: { title: t(`${words}.delete_reward_close`) } },
  })
}
