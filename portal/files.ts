import { portalModule } from './http'
import type { World } from './world'
import { drawnCover } from './pictures'

export interface StoredFile {
  id: number
  name: string
  type: string
  bytes: ArrayBuffer
}

/** What people have uploaded. */
export const files = portalModule()

export async function keepFile(world: World, file: File): Promise<StoredFile> {
  const id = 1 + Math.max(0, ...world.files.map(({ id }) => id))
  const stored = { id, name: file.name, type: file.type, bytes: await file.arrayBuffer() }
  world.files.push(stored)
  return stored
}

/** Where the portal gives an uploaded file out. */
export function filePath({ id, name }: StoredFile): string {
  return `/api/v1/image/${id}/${encodeURIComponent(name)}`
}

/** Pictures that no one uploaded are drawn: the example data names some. */
files.get('/api/v1/image/:id/:name', (c) => {
  const { id, name } = c.req.param()
  const file = c.var.world.files.find((file) => String(file.id) === id && file.name === name)
  if (!file) return drawnCover(c, `${id}/${name}`)
  return c.body(file.bytes, 200, {
    'Content-Type': file.type,
    'Content-Security-Policy': 'sandbox',
    'X-Content-Type-Options': 'nosniff',
  })
})
