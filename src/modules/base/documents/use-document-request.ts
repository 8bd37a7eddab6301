import { computed, reactive, ref, type Ref } from 'vue'
import { sendQuery } from '@/core/offline/send-query'
import { returnTo } from '@/core/router/go-back'
import { useIsHere } from '@/core/router/is-here'
import { t } from '@/core/texts'
import { useUploads } from '@/patterns/files/use-uploads'
import { useSending } from '@/patterns/forms/use-sending'
import type { FileItem } from '@/ui/files/file'
import { showInformation } from '@/ui/windows/show-information'
import type { DocumentRecord } from './document'
import { useDocumentsStore } from './store'

const offered = [
  '.doc',
  '.docx',
  '.xml',
  'application/msword',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
]

/** The request for a document while it is written: it goes with the page. */
export function useDocumentRequest(item: Readonly<Ref<DocumentRecord | undefined>>) {
  const isHere = useIsHere()
  const store = useDocumentsStore()
  const { isSending, send } = useSending()
  const text = (key: string) => t(`documents.views.ModalDocument.${key}`)

  const comment = ref('')
  const files = ref<FileItem[]>([])
  const uploads = useUploads({
    files,
    limit: 10,
    isMultiple: false,
    size: 20 * 1024 * 1024,
    sizeMessage: t('documents.components.qv-document-upload.size_error_text'),
    // Scans and photos are taken, too, when somebody finds them.
    types: [],
    offered,
    upload: store.uploadFile,
  })

  /** A template that is asked for has to come back; nothing goes without a file that is on its way. */
  const isReady = computed(
    () => !uploads.isUploading && (!item.value?.hasTemplate || files.value.length > 0),
  )

  async function sendRequest() {
    if (!item.value || !isReady.value) return
    const request = {
      id: item.value.id,
      files: files.value.map(({ id }) => id),
      comment: comment.value,
    }
    const isSent = await send(() => sendQuery('post', store.sendDocument, request))
    if (!isSent || !isHere()) return
    await showInformation({
      visibleCloseButton: true,
      image: 'success-screen',
      title: text('sent_title'),
      description: text('sent_text'),
      buttonText: text('sent_back_button'),
    })
    // A push may have led elsewhere meanwhile.
    if (isHere()) returnTo('/documents')
  }

  return reactive({ comment, files, uploads, isReady, isSending, send: sendRequest })
}
