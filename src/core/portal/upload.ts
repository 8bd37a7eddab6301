import { toFormData } from './form'
import { portalHttpClient, type IfUnanswered } from './http'

export interface UploadOptions {
  signal?: AbortSignal
  /** Percent, in whole numbers. */
  onProgress?: (percent: number) => void
}

/** Posts a form with a file, `{ file }` mostly, and resolves with the portal's answer. */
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
    // A video takes as long as it takes.
    timeout: 0,
    onUploadProgress: ({ loaded, total }) => {
      if (total) onProgress?.(Math.round((loaded / total) * 100))
    },
  })
  return data
}
