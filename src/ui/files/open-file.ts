import { openPortalLink } from '@/core/links/portal-link'
import { openAddress } from '@/core/router/current'
import { t } from '@/core/texts'
import { closeWindows } from '@/core/windows/close'
import { openImageViewer } from '@/ui/media/image-viewer'
import { showConfirm } from '@/ui/windows/show-confirm'
import { fileExtension, isViewableImage, type FileItem } from './file-item'

interface OpenFileOptions {
  /** Pictures open in the picture viewer instead of on the portal. */
  isOpenGallery?: boolean
  /** Asks before it opens the browser. */
  isShowDownloadConfirm?: boolean
  /** Files beside it, whose pictures can be swiped to. */
  galleryItems?: readonly FileItem[]
}

/** Opens a file in the picture viewer, on the PDF page or on the portal. */
export async function openFile(
  file: FileItem,
  { isOpenGallery = true, isShowDownloadConfirm = false, galleryItems = [] }: OpenFileOptions = {},
): Promise<void> {
  if (isOpenGallery && isViewableImage(file)) {
    const gallery = galleryItems.filter((item) => item.preview_image).map(({ link }) => link)
    // `galleryItems` may not include the file.
    openImageViewer(file.link, gallery.includes(file.link) ? gallery : [file.link, ...gallery])
  } else if (fileExtension(file) === 'pdf') {
    closeWindows()
    openAddress({
      name: 'pdf-viewer',
      query: {
        file: file.link,
        title: file.title,
        ...(file.lockDownload && { disablePdfDownload: 'true' }),
      },
    })
  } else if (isShowDownloadConfirm) {
    await confirmDownload(file)
  } else {
    openPortalLink(file.link, true)
  }
}

async function confirmDownload({ link }: FileItem): Promise<void> {
  const text = (part: string) => t(`components.qv-file.alert_open_file_${part}`)
  const agreed = await showConfirm({
    title: text('header'),
    content: text('message'),
    ok: { title: text('action_button') },
    cancel: { title: text('cancel_button') },
  })
  if (agreed) openPortalLink(link, true)
}
