import { alertController } from '@ionic/vue'
import { t } from '@/core/texts'

const text = (part: string) => t(`components.qv-pdf-viewer.${part}`)

/** Asks for the password of a document. Nothing: the user gave up. */
export async function askPassword(wasWrong: boolean): Promise<string | undefined> {
  const alert = await alertController.create({
    header: text('password'),
    message: wasWrong ? text('password_wrong') : undefined,
    mode: 'md',
    cssClass: 'qv-alert',
    inputs: [{ name: 'password', type: 'password', attributes: { autocomplete: 'off' } }],
    buttons: [
      { text: t('components.qv-file.alert_open_file_cancel_button'), role: 'cancel' },
      { text: text('password_open'), role: 'open' },
    ],
  })
  await alert.present()
  const { data, role } = await alert.onDidDismiss<{ values: { password: string } }>()
  return role === 'open' ? data?.values.password : undefined
}
