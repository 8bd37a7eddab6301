import { pushModal } from './stack'

interface NoticeOptions {
  header: string
  /** HTML of the portal or of the app's texts. */
  message: string
  ok?: string
  onOk?: () => void
  /** A tap beside the notice closes it. If false, `onOk` runs however the notice closes. */
  backdropDismiss?: boolean
}

/** Shows a message with "Ok". Resolves when it has closed. */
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
