import { computed, reactive } from 'vue'
import { trackPage } from '@/core/router/current'
import type { EntityTable, Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showAlert, showResultAlert } from '@/ui/windows/show-alert'
import ReportReasons from './ReportReasons.vue'

const kinds = ['spam', 'abuse', 'obscene_language', 'unwanted', 'lies']

interface Report {
  table: Pick<EntityTable<{ id: Id; complained: boolean }>, 'change' | 'get'>
  id: Id
  /** Receives the reason as it was displayed. */
  send: (subject: string) => Promise<unknown>
}

/**
 * Asks for the reason and reports a post or comment. The dialog stays open when the portal refuses it.
 * `text` is the group of the module's texts, `alert_complain_spam` and so on.
 */
export function askReport(text: string, { table, id, send }: Report): void {
  const choice = reactive({ subject: '' })
  const words = (part: string) => t(`${text}.alert_complain_${part}`)
  const title = words('header')
  showAlert({
    title,
    content: {
      component: ReportReasons,
      props: { choice, reasons: kinds.map(words), label: title },
    },
    ok: reactive({
      title: words('action_button'),
      disabled: computed(() => !choice.subject),
    }),
    cancel: { title: words('cancel_button') },
    async onOkClick(close, setLoading) {
      const isOnPage = trackPage()
      let isSent = false
      setLoading(true)
      const isAccepted = await table.change(id, { complained: true }, async () => {
        await send(choice.subject)
        isSent = true
      })
      setLoading(false)
      // Queued without a network, or the item no longer exists.
      if (isAccepted || !table.get(id)) close()
      if (!isSent) return
      showResultAlert({
        isOnPage,
        title: words('sended_header'),
        content: words('sended_message'),
        ok: { title: words('sended_action_button') },
      })
    },
  })
}
