import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { sendQuery } from '@/core/offline/send-query'
import { useIsStaying } from '@/core/router/is-mounted'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { useSending } from '@/patterns/forms/use-sending'
import { ROUTES } from './routes'
import { useChecklistsStore, type UserPage } from './store'

/** Begins a checklist about an employee and opens it, if the user is still on the page. */
export function useCertify(userId: string, employee: UserPage) {
  const store = useChecklistsStore()
  const { isSending, send } = useSending()
  const isStaying = useIsStaying()
  const router = useRouter()

  const available = computed(() =>
    employee.available.map(({ id, title }) => ({ value: id, title, isText: true })),
  )

  async function certify(checklistId: Id) {
    await send(async () => {
      const id = await sendQuery('post', store.createChecklistExam, { userId, checklistId })
      // Until the page has opened: a second tap would begin another check.
      if (await isStaying())
        await router.push({ name: ROUTES.CHECKLIST_DETAIL, params: { id, userId } }).catch(() => {})
    })
  }

  return {
    available,
    /** Explains the disabled button. */
    tooltip: computed(() =>
      available.value.length === 0
        ? t('checklists.components.qv-checklists-page-user.no-checklist-for-exam')
        : undefined,
    ),
    isSending,
    certify,
  }
}
