import { reactive } from 'vue'
import { trackPage } from '@/core/router/current'
import type { EntityTable, Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showAlert, showResultAlert } from '@/ui/windows/show-alert'
import ReportReasons from './ReportReasons.vue'

const kinds = ['spam', 'abuse', 'obscene_language', 'unwanted', 'lies']

interface Report {
  table: Pick<EntityTable<{ id: Id; complained: boolean }>, 'change' | 'get'>
  id: Id
  /** Gets the reason in the words in which it was read. */
  send: (subject: string) => Promise<unknown>
}

/**
 * Asks why somebody complains of a post or a comment, and thanks once the portal has taken it; refused, the
 * question stays. `text` names the group of the module's own words, `alert_complain_spam` and so on.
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
    ok: { title: words('action_button') },
    cancel: { title: words('cancel_button') },
    async onOkClick(close, setLoading) {
      if (!choice.subject) return
      const isOnPage = trackPage()
      let isTaken = false
      setLoading(true)
      const stands = await table.change(id, { complained: true }, async () => {
        await send(choice.subject)
        isTaken = true
      })
      setLoading(false)
      // Without a network it waits; about what is gone nobody complains any more.
      if (stands || !table.get(id)) close()
      if (!isTaken || !isOnPage()) return
      showResultAlert({
        title: words('sended_header'),
        content: words('sended_message'),
        ok: { title: words('sended_action_button') },
      })
    },
  })
}
