interface FormOptions {
  /** Segments that stand before every name: ['data'] makes "a" into "data[a]". */
  prefix?: string[]
  /** Leaves out false, 0 and empty texts. */
  removeFalsyData?: boolean
}

/**
 * The form that the portal reads: nested records and lists become names like a[b][0]. Absent values
 * and empty lists add nothing.
 */
export function toFormData(data: object, { prefix = [], removeFalsyData }: FormOptions = {}) {
  const form = new FormData()

  function add(path: string[], value: unknown): void {
    const [first = '', ...rest] = path
    const name = first + rest.map((step) => `[${step}]`).join('')
    if (value === null || value === undefined) return
    if (value instanceof Blob) {
      const fileName = (value as File).name
      if (fileName) form.append(name, value, fileName)
      else form.append(name, value)
    } else if (value instanceof Date) {
      form.append(name, String(value))
    } else if (typeof value === 'object') {
      // A list, a plain record or the files of an input: its members, one level deeper.
      const members = value instanceof FileList ? Array.from(value) : value
      for (const [key, member] of Object.entries(members)) add([...path, key], member)
    } else if (value || !removeFalsyData) {
      form.append(name, String(value))
    }
  }

  for (const [key, value] of Object.entries(data)) add([...prefix, key], value)
  return form
}

/** The same entries, URL-encoded. */
export function toUrlEncoded(data: object, options?: FormOptions): URLSearchParams {
  const entries = [...toFormData(data, options)].filter(([, value]) => typeof value === 'string')
  return new URLSearchParams(entries as [string, string][])
}
