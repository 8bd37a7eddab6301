import { onScopeDispose } from 'vue'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'

/** A text in which one writes. */
interface OpenText {
  /** The portal has all pictures that were pasted into it. */
  isWhole: () => boolean
  /** Waits for those on their way and tries once more what was lost. */
  uploadPictures: () => Promise<unknown>
}
const texts = new Set<OpenText>()

export function followText(text: OpenText): void {
  texts.add(text)
  onScopeDispose(() => texts.delete(text))
}

/** For whoever sends a text: it goes out with its pictures, as with its files (`useUploads`). */
export const pastedPictures = {
  get isWhole() {
    return [...texts].every((text) => text.isWhole())
  },
  async finish(): Promise<boolean> {
    await Promise.all([...texts].map((text) => text.uploadPictures()))
    if (this.isWhole) return true
    void showToast({ message: t('editor.upload_open'), goesWhen: () => this.isWhole })
    return false
  },
}
