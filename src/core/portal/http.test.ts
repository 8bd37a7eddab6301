import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { isCancel, portalHttpClient, toTuple } from './http'

const lost = new Set(['/once', '/once/vote'])
let isLateRequested = false
/**
 * Answers with the request itself. /lost always closes the connection, /once only the first time; /late never
 * answers, /403 answers with that status.
 */
const server = createServer(async (request, response) => {
  const { method, url = '', headers } = request
  response.setHeader('Access-Control-Allow-Origin', '*')
  response.setHeader('Access-Control-Allow-Headers', '*')
  if (method === 'OPTIONS') return response.end()
  if (url === '/lost' || lost.delete(url)) return request.socket.destroy()
  if (url === '/late') return void (isLateRequested = true)
  let body = ''
  for await (const part of request) body += part
  response.statusCode = Number(url.slice(1)) || 200
  if (url === '/text') return response.end('a page')
  response.end(
    JSON.stringify({ url: decodeURIComponent(url), body, type: headers['content-type'] }),
  )
}).listen(0)
const at = (path: string) => `http://localhost:${(server.address() as AddressInfo).port}${path}`
afterAll(() => void server.close())

/** The test's browser logs every failed request there. */
beforeEach(() => void vi.spyOn(process.stderr, 'write').mockReturnValue(true))

test('query and body are encoded as the portal reads them', async () => {
  const params = { page: 2, empty: undefined, none: null, tag: [1, 2], a: { b: 'в и' }, no: false }
  const { data } = await portalHttpClient.get<{ url: string }>(at('/x?y=1'), { params })
  expect(data.url).toBe('/x?y=1&page=2&tag[]=1&tag[]=2&a[b]=в+и&no=false')

  const sent = await portalHttpClient.post(at('/x'), { name: 'Анна' })
  expect(sent.data).toMatchObject({ body: '{"name":"Анна"}', type: 'application/json' })
  const form = await portalHttpClient.post(at('/x'), new URLSearchParams({ a: '1' }))
  expect(form.data).toMatchObject({ body: 'a=1' })
  expect((await portalHttpClient.get(at('/text'))).data).toBe('a page')
})

test('errors tell refused, unanswered and cancelled requests apart; idempotent ones are repeated', async () => {
  const [, refused] = await toTuple(portalHttpClient.get(at('/403')))
  expect(refused?.response?.status).toBe(403)
  expect((await portalHttpClient.get(at('/400'), { accepts: 400 })).status).toBe(400)

  const [, lost] = await toTuple(portalHttpClient.get(at('/lost')))
  expect([lost?.response, isCancel(lost)]).toEqual([undefined, false])

  expect((await portalHttpClient.delete(at('/once'))).status).toBe(200)
  const vote = portalHttpClient.post(at('/once/vote'), { vote: 1 }, { ifUnanswered: 'again' })
  expect((await vote).status).toBe(200)

  const stop = new AbortController()
  const call = toTuple(portalHttpClient.get(at('/late'), { signal: stop.signal }))
  await vi.waitFor(() => expect(isLateRequested).toBe(true))
  stop.abort()
  expect(isCancel((await call)[1])).toBe(true)
})
