interface FormOptions {
  /** Goes before every name: ['data'] makes "a" into "data[a]". */
  prefix?: string[]
  /** Leaves out false, 0 and empty texts. */
  removeFalsyData?: boolean
}

/** Nested values become names like a[b][0]. Missing values and empty lists are left out. */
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
      const members = value instanceof FileList ? Array.from(value) : value
      for (const [key, member] of Object.entries(members)) add([...path, key], member)
    } else if (value || !removeFalsyData) {
      form.append(name, String(value))
    }
  }

  for (const [key, value] of Object.entries(data)) add([...prefix, key], value)
  return form
}

/** The same, URL-encoded. */
export function toUrlEncoded(data: object, options?: FormOptions): URLSearchParams {
  const entries = [...toFormData(data, options)].filter(([, value]) => typeof value === 'string')
  return new URLSearchParams(entries as [string, string][])
}
