import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { useFormAround } from '../form-parts'

/** An editor's text. */
interface OpenText {
  /** Whether all pasted pictures are on the portal. */
  allUploaded: () => boolean
  /** Waits for running uploads and repeats failed ones. */
  uploadPictures: () => Promise<unknown>
}

/** The form around the editor waits for the text's pictures before it is sent. */
export function registerInForm({ allUploaded, uploadPictures }: OpenText): void {
  useFormAround().join({
    get allUploaded() {
      return allUploaded()
    },
    async finish() {
      await uploadPictures()
      if (allUploaded()) return true
      void showToast({ message: t('editor.upload_open'), dismissWhen: allUploaded })
      return false
    },
  })
}
