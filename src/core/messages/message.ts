import { defineStore } from 'pinia'
import { portalHttpClient } from '@/core/portal/http'

/** Whose uploads a message's files belong to. */
export type MessageModule = 'pulse' | 'task'
export type UploadKind = 'uploadImage' | 'uploadFile'

/** A file on its way to the portal. */
export interface Upload {
  id: string
  kind: UploadKind
  /** Percent. */
  uploadProgress: number
  /** It didn't arrive; it waits to be removed. */
  hasFailed: boolean
}

const requests = new Map<string, AbortController>()
let count = 0

/** The files that a message is being given, for everything that shows them. */
export const useMessageStore = defineStore('message', {
  state: () => ({ activeModule: 'pulse' as MessageModule, uploads: [] as Upload[] }),
  getters: {
    isUploading: ({ uploads }) => uploads.some(({ hasFailed }) => !hasFailed),
  },
  actions: {
    /** A new message begins: nothing of an earlier one goes on. */
    begin(module: MessageModule) {
      for (const { id } of this.uploads) this.removeUpload(id)
      this.activeModule = module
    },

    /** Resolves with the portal's record of the file; rejects when it was removed meanwhile. */
    async upload<Stored>({ kind, file }: { kind: UploadKind; file: File }): Promise<Stored> {
      count += 1
      const id = `upload-${count}`
      const request = new AbortController()
      requests.set(id, request)
      this.uploads.push({ id, kind, uploadProgress: 0, hasFailed: false })
      const form = new FormData()
      form.append('file', file, file.name)
      try {
        const { data } = await portalHttpClient.post<{ file: Stored }>(
          `/api/v1/${this.activeModule}/${kind}`,
          form,
          {
            signal: request.signal,
            timeout: 0,
            onUploadProgress: ({ loaded, total }) => {
              const progress = total ? Math.round((loaded / total) * 100) : 0
              this.change(id, { uploadProgress: progress })
            },
          },
        )
        this.removeUpload(id)
        return data.file
      } catch (error) {
        this.change(id, { hasFailed: true })
        throw error
      }
    },

    change(id: string, news: Partial<Upload>) {
      Object.assign(this.uploads.find((upload) => upload.id === id) ?? {}, news)
    },

    /** Cancels it when it is still on its way. */
    removeUpload(id: string) {
      this.uploads = this.uploads.filter((upload) => upload.id !== id)
      requests.get(id)?.abort()
      requests.delete(id)
    },
  },
})
