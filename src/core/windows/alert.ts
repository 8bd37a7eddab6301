import { pushModal } from './stack'

interface NoticeOptions {
  header: string
  /** HTML of the portal or of the app's texts. */
  message: string
  ok?: string
  /** What "Ok" does besides closing. */
  onOk?: () => void
  /** A tap beside the notice closes it, too. Otherwise "Ok" is the only way on, however it closes. */
  backdropDismiss?: boolean
}

/** A message of the app itself with one "Ok". Resolves when it is gone. */
export function showNotice({
  header,
  message,
  ok = 'Ok',
  onOk = () => {},
  backdropDismiss = true,
}: NoticeOptions): Promise<void> {
  return new Promise((resolve) => {
    pushModal('notice', {
      props: {
        open: true,
        title: header,
        ok: { title: ok },
        disableBackdropClose: !backdropDismiss,
      },
      listeners: {
        closed(answer) {
          if (answer === true || !backdropDismiss) onOk()
          resolve()
        },
      },
      content: { html: message },
    })
  })
}
