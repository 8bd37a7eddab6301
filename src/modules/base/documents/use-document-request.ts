import { computed, reactive, ref, type Ref } from 'vue'
import { sendQuery } from '@/core/offline/send-query'
import { showUnconfirmed } from '@/core/offline/unconfirmed'
import { trackPage } from '@/core/router/current'
import { returnTo } from '@/core/router/go-back'
import { useIsStaying } from '@/core/router/is-mounted'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { useForm } from '@/patterns/forms/use-form'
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

/** The form of a request for a document. */
export function useDocumentRequest(id: Id, item: Readonly<Ref<DocumentRecord | undefined>>) {
  const isStaying = useIsStaying()
  const store = useDocumentsStore()
  const text = 'documents.views.ModalDocument'

  const empty = () => ({ comment: '', files: [] as FileItem[] })
  /** A required template must be attached. */
  const isReady = ({ files }: { files: FileItem[] }) => !item.value?.hasTemplate || files.length > 0
  const form = useForm(`document/${id}`, empty, { isReady })
  if (!form.isSending)
    showUnconfirmed(`document/${id}`, {
      header: t(`${text}.no_answer_title`),
      message: t(`${text}.no_answer`),
    })
  const uploads = form.uploads('files', {
    limit: 10,
    isMultiple: false,
    size: 20 * 1024 * 1024,
    sizeMessage: t('documents.components.qv-document-upload.size_error_text'),
    // All types are accepted, though the chooser offers documents first.
    types: [],
    offered,
    upload: store.uploadFile,
  })

  /** The portal has taken the request. While the next page loads, a second tap would send it again. */
  const isTaken = ref(false)

  async function sendRequest() {
    if (!item.value || isTaken.value || !isReady(form.fields)) return
    const isOnPage = trackPage()
    function post() {
      const { comment, files } = form.fields
      const request = { id, files: files.map((file) => file.id), comment }
      return sendQuery('post', store.sendDocument, request)
    }
    if (!(await form.send(post, t(`${text}.no_answer`)))) return
    isTaken.value = true
    const title = t(`${text}.sent_title`)
    if (isOnPage())
      void showInformation({
        visibleCloseButton: true,
        image: 'success-screen',
        title,
        description: t(`${text}.sent_text`),
        buttonText: t(`${text}.sent_back_button`),
      })
    else void showToast({ message: title })
    if (await isStaying()) returnTo('/documents')
  }

  return reactive({
    form,
    uploads,
    isReady: computed(() => !isTaken.value && isReady(form.fields)),
    send: sendRequest,
  })
}
