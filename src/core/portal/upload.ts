import { toFormData } from './form'
import { portalHttpClient, type IfUnanswered } from './http'

export interface UploadOptions {
  signal?: AbortSignal
  /** In whole percent. */
  onProgress?: (percent: number) => void
}

/** Posts a form with a file and returns the answer. */
export async function uploadForm<Answer>(
  address: string,
  form: { file: File } & Record<string, unknown>,
  {
    signal,
    onProgress,
    ifUnanswered,
  }: UploadOptions & { ifUnanswered?: IfUnanswered<Answer> } = {},
): Promise<Answer> {
  const { data } = await portalHttpClient.post<Answer>(address, toFormData(form), {
    signal,
    ifUnanswered,
    // A large file may take longer than any limit.
    timeout: 0,
    onUploadProgress: ({ loaded, total }) => {
      if (total) onProgress?.(Math.round((loaded / total) * 100))
    },
  })
  return data
}
