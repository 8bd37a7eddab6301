import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { useFormAround } from '../form-parts'

/** A text in which one writes. */
interface OpenText {
  /** The portal has all pictures that were pasted into it. */
  allUploaded: () => boolean
  /** Waits for those on their way and tries once more what was lost. */
  uploadPictures: () => Promise<unknown>
}

/** A text goes out with its pictures, as with its files. */
export function registerInForm({ allUploaded, uploadPictures }: OpenText): void {
  useFormAround().join({
    get allUploaded() {
      return allUploaded()
    },
    async finish() {
      await uploadPictures()
      if (allUploaded()) return true
      void showToast({ message: t('editor.upload_open'), goesWhen: allUploaded })
      return false
    },
  })
}
