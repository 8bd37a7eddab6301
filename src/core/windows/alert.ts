import { alertController } from '@ionic/vue'

interface NoticeOptions {
  header: string
  message: string
  ok?: string
  /** What "Ok" does besides closing. */
  onOk?: () => void
  /** A tap beside the notice closes it, too. */
  backdropDismiss?: boolean
}

/** A message of the app itself with one "Ok". Resolves when it is gone. */
export async function showNotice({
  header,
  message,
  ok = 'Ok',
  onOk,
  backdropDismiss = true,
}: NoticeOptions): Promise<void> {
  const alert = await alertController.create({
    header,
    message,
    backdropDismiss,
    mode: 'md',
    cssClass: 'qv-alert',
    buttons: [{ text: ok, handler: onOk }],
  })
  await alert.present()
  await alert.onDidDismiss()
}
