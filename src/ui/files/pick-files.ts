import { isAndroid } from '@/core/phone/app'
import { t } from '@/core/texts'
import { showActionSheet } from '@/ui/windows/show-action-sheet'

interface PickOptions {
  /** Extensions and MIME types, as for `validateFiles`. None allows any. */
  types: readonly string[]
  isMultiple: boolean
  /** Also offers the camera; by default if only pictures are allowed. */
  withCamera?: boolean
}

const isPictureType = (type: string) => /^image\/|^\.(jpe?g|png|gif|heif)$/.test(type)

/**
 * Lets the user choose files of the phone; returns none if they cancel. Call it in the tap's handler, as
 * browsers require a tap. Android's chooser has no camera, so a sheet offers it first.
 */
export function pickFiles({
  types,
  isMultiple,
  withCamera = types.length > 0 && types.every(isPictureType),
}: PickOptions): Promise<File[]> {
  const choose = () => openChooser({ accept: types.join(), multiple: isMultiple })
  if (!isAndroid() || !withCamera) return choose()
  return new Promise((resolve) => {
    const choice = (title: string, icon: string, pick: () => Promise<File[]>) => ({
      title: t(title),
      icon,
      onClick(close: () => void) {
        // Not after closing: the chooser only opens in a tap's handler.
        resolve(pick())
        close()
      },
    })
    showActionSheet({
      actions: [
        choice('common.take_a_photo', 'photo-camera', () =>
          openChooser({ accept: 'image/*', capture: 'environment' }),
        ),
        choice('common.select_from_gallery', 'file-image', choose),
      ],
      onClosed: () => resolve([]),
    })
  })
}

function openChooser(
  settings: Partial<Pick<HTMLInputElement, 'accept' | 'capture' | 'multiple'>>,
): Promise<File[]> {
  return new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), {
      type: 'file',
      hidden: true,
      ...settings,
    })
    const end = () => {
      input.remove()
      resolve([...(input.files ?? [])])
    }
    input.addEventListener('change', end)
    input.addEventListener('cancel', end)
    // Some web views need the input to be in the page.
    document.body.append(input)
    input.click()
  })
}
