import { Failure } from '@/core/failure'
import type { Editor } from 'hugerte'
import { findFiles, keepFile, pictureMark } from '@/core/drafts/files'
import { showError } from '@/core/portal/show-error'
import { t } from '@/core/texts'
import { sizeLimits, uploadMedia } from './upload'

interface PastedPicture {
  blob: () => Blob
  blobUri: () => string
  filename: () => string
}

const base64 = (file: File) =>
  new Promise<string>((resolve) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(String(reader.result).replace(/^.*,/, '')))
    reader.readAsDataURL(file)
  })

/**
 * Pasted pictures are uploaded, and the text gets their addresses. Until then the text has a mark in their
 * place, under which the phone stores the picture with the draft. Returns a function that loads the stored
 * pictures of a text before it is put into the editor.
 */
export function uploadPastedPictures(editor: Editor): (html: string) => Promise<void> {
  const marks = new Map<string, string>()
  /** Marks whose pictures the phone couldn't store. */
  const lost = new Set<string>()
  const markOf = (address: string) => marks.get(address) ?? pictureMark(address.split('/').at(-1)!)

  async function upload(picture: PastedPicture): Promise<string> {
    const file = new File([picture.blob()], picture.filename(), { type: picture.blob().type })
    const { bytes, message } = sizeLimits.image
    if (file.size > bytes) {
      showError(undefined, t(message))
      throw Object.assign(new Failure('The picture is too large'), { remove: true })
    }
    const address = picture.blobUri()
    if (!marks.has(address)) {
      marks.set(address, markOf(address))
      // Saves the draft with the mark.
      editor.undoManager.dispatchChange()
      await keepFile(markOf(address), file)
    }
    return uploadMedia(file).catch((error: unknown) => {
      showError(error, t('editor.upload_failed'))
      throw error
    })
  }

  editor.options.set('images_upload_handler', upload)
  editor.on('PreInit', () => {
    editor.parser.addNodeFilter('img', (pictures) => {
      for (const picture of pictures) {
        const mark = picture.attr('src')
        const [address] = [...marks].find(([, one]) => one === mark) ?? []
        if (address) picture.attr('src', address)
        // The picture is lost: without its mark the text has no broken picture.
        else if (mark && lost.has(mark)) picture.remove()
      }
    })
    editor.serializer.addNodeFilter('img', (pictures) => {
      for (const picture of pictures) {
        const address = picture.attr('src') ?? ''
        if (address.startsWith('blob:')) picture.attr('src', markOf(address))
        // The engine replaces such a picture by a blob address next.
        else if (address.startsWith('data:')) picture.remove()
      }
    })
  })

  return async (html) => {
    const kept = html.match(new RegExp(pictureMark('[\\w-]+'), 'g')) ?? []
    await Promise.all(
      kept.map(async (mark) => {
        // If the database fails, the mark stays: the next start may find the picture.
        const files = await findFiles(mark).catch(() => undefined)
        if (files?.length === 0) lost.add(mark)
        if (!files?.[0]) return
        const { file } = files[0]
        const { blobCache } = editor.editorUpload
        const picture = blobCache.create({
          blob: file,
          base64: await base64(file),
          filename: file.name,
        })
        blobCache.add(picture)
        marks.set(picture.blobUri(), mark)
      }),
    )
  }
}
