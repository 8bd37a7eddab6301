import { defineStore } from 'pinia'
import { askUser } from '@/core/offline/unconfirmed'
import { withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'
import type { Id } from '@/core/store/entities'
import { emptyList, putPage, type Page, type SentPage } from '@/patterns/lists/paged'
import type { FileItem } from '@/ui/files/file'
import { documents, type DocumentRecord } from './document'

export const useDocumentsStore = defineStore('documents', {
  state: () => ({ items: emptyList<Id>() }),
  actions: {
    async getData(page = 1): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<SentPage<DocumentRecord>>('/api/v1/documents', {
        params: { page },
      })
      return putPage(documents.put, data)
    },

    async getDataById(id: Id): Promise<DocumentRecord> {
      const { data } = await portalHttpClient.get<{ item: DocumentRecord }>(
        portalPath`/api/v1/documents/${id}`,
      )
      const item = withId(data.item, id)
      documents.put(item)
      return item
    },

    async uploadFile(file: File, options: UploadOptions): Promise<FileItem> {
      const answer = await uploadForm<{ file: FileItem }>(
        '/api/v1/documents/uploadFile',
        { file },
        options,
      )
      return answer.file
    },

    async sendDocument({ id, files, comment }: { id: Id; files: Id[]; comment: string }) {
      const form = toFormData({ comment })
      for (const file of files) form.append('files[]', String(file))
      // The portal has no list of requests in which to look for this one.
      await portalHttpClient.post(portalPath`/api/v1/documents/${id}/send`, form, {
        result: 'required',
        ifUnanswered: askUser(`document/${id}`),
      })
    },
  },
})
