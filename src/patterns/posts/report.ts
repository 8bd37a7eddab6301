import { reactive } from 'vue'
import { stillHere } from '@/core/router/current'
import { t } from '@/core/texts'
import { showAlert, showResultAlert } from '@/ui/windows/show-alert'
import ReportReasons from './ReportReasons.vue'

const kinds = ['spam', 'abuse', 'obscene_language', 'unwanted', 'lies']

/**
 * Asks why somebody complains of a post or a comment, and thanks once the portal has taken it.
 * `text` names the group of the module's own words, `alert_complain_spam` and so on; `report` sends the reason in
 * the words in which it was read, and tells whether the portal has it.
 */
export function askReport(text: string, report: (subject: string) => Promise<boolean>): void {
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
    async onOkClick(close) {
      if (!choice.subject) return
      close()
      const isHere = stillHere()
      if (!(await report(choice.subject)) || !isHere()) return
      showResultAlert({
        title: words('sended_header'),
        content: words('sended_message'),
        ok: { title: words('sended_action_button') },
      })
    },
  })
}
