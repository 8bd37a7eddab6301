import { effectScope, ref } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { Failure } from '@/core/failure'
import { useNetworkStore } from '@/core/offline/network'
import { CanceledError, RequestError, type PortalRequest } from '@/core/portal/http'
import type { UploadOptions } from '@/core/portal/upload'
import { toasts } from '@/core/windows/toast'
import { useUploads } from './use-uploads'

const picked = (...names: string[]) => names.map((name) => new File(['1'], name))
const settle = () => new Promise((resolve) => setTimeout(resolve))
afterEach(() => toasts.splice(0))

/** A form with room for three files over a portal that answers when the test likes. */
function form(options: { oneByOne?: boolean; isNewestFirst?: boolean } = {}) {
  const files = ref<{ id: string }[]>([])
  const sent: { name: string; answer: () => Promise<unknown>; fail: () => Promise<unknown> }[] = []
  const upload = ({ name }: File, { signal }: UploadOptions) =>
    new Promise<{ id: string }>((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(new CanceledError('')))
      sent.push({
        name,
        answer: () => (resolve({ id: name }), settle()),
        fail: () => (reject(new Failure('lost')), settle()),
      })
    })
  const scope = effectScope()
  const uploads = scope.run(() => useUploads({ ...options, files, limit: 3, upload }))!
  const names = () => files.value.map(({ id }) => id)
  return { uploads, sent, scope, names }
}

test('files stand as they were picked, whichever arrives first', async () => {
  const { uploads, sent, names } = form()
  void uploads.add(picked('a.pdf', 'b.PDF'))
  await sent[1]!.answer()
  expect([names(), uploads.isUploading]).toEqual([[], true])
  await sent[0]!.answer()
  expect([names(), uploads.isUploading]).toEqual([['a.pdf', 'b.PDF'], false])
})

test('the newest choice can come first, one file after the other', async () => {
  const { uploads, sent, names } = form({ oneByOne: true, isNewestFirst: true })
  void uploads.add(picked('a.pdf'))
  void uploads.add(picked('b.pdf', 'c.pdf'))
  for (const i of [0, 1, 2]) {
    await settle()
    expect(sent).toHaveLength(i + 1)
    await sent[i]!.answer()
  }
  expect(names()).toEqual(['b.pdf', 'c.pdf', 'a.pdf'])
})

test('no more files are uploaded than the limit allows', async () => {
  const { uploads, sent } = form()
  void uploads.add(picked('a.pdf', 'b.pdf'))
  void uploads.add(picked('c.pdf', 'd.pdf', 'e.exe'))
  await settle()
  expect([sent.map(({ name }) => name), uploads.isFull, toasts.length]).toEqual([
    ['a.pdf', 'b.pdf', 'c.pdf'],
    true,
    1,
  ])
  void uploads.add(picked('f.pdf'))
  await settle()
  expect(sent).toHaveLength(3)
})

test('a removed file isn’t added; a failed upload is reported and can be repeated', async () => {
  const { uploads, sent, names, scope } = form()
  void uploads.add(picked('a.pdf', 'b.pdf'))
  uploads.remove(uploads.running[0]!.id)
  await sent[0]!.answer()
  expect([names(), toasts.length]).toEqual([[], 0])
  await sent[1]!.fail()
  expect([uploads.isUploading, toasts.length]).toEqual([false, 1])
  void uploads.retry(uploads.running[0]!.id)
  await sent[2]!.answer()
  expect([names(), uploads.running]).toEqual([['b.pdf'], []])
  uploads.remove('b.pdf')
  expect(names()).toEqual([])

  const abort = vi.spyOn(AbortController.prototype, 'abort')
  void uploads.add(picked('c.pdf'))
  scope.stop()
  expect(abort).toHaveBeenCalledOnce()
})

test('a form that is discarded while it waits for an upload isn’t sent', async () => {
  const { uploads } = form()
  void uploads.add(picked('a.pdf'))
  const allUploaded = uploads.finish()
  uploads.discard()
  expect(await allUploaded).toBe(false)
})

test.each<unknown>([null, {}, { id: null }])(
  'an upload that is answered with %j has failed',
  async (answer) => {
    const files = ref<{ id: string }[]>([])
    const upload = () => Promise.resolve(answer as { id: string })
    const uploads = effectScope().run(() => useUploads({ files, upload }))!
    await uploads.add(picked('a.pdf'))
    expect([files.value, uploads.running[0]?.hasFailed]).toEqual([[], true])
  },
)

test('a refused file shows the reason and isn’t uploaded again', async () => {
  const config: PortalRequest = { method: 'POST', url: '', headers: {} }
  const upload = vi.fn<() => Promise<{ id: string }>>()
  upload.mockRejectedValue(new RequestError('', config, { status: 413, data: '<html>', config }))
  const uploads = effectScope().run(() => useUploads({ upload }))!
  await uploads.add(picked('film.pdf'))
  expect(uploads.running[0]?.refusal).toContain('слишком большой')
  await uploads.retry(uploads.running[0]!.id)
  expect(upload).toHaveBeenCalledOnce()
})

test('an upload that fails just after the network has come back is repeated', async () => {
  vi.useFakeTimers()
  const network = useNetworkStore()
  network.setStatus(false)
  const config: PortalRequest = { method: 'POST', url: '', headers: {} }
  const upload = vi.fn<() => Promise<{ id: string }>>().mockResolvedValue({ id: 'photo' })
  upload.mockImplementationOnce(async () => {
    network.setStatus(true)
    throw new RequestError('', config)
  })
  const files = ref<{ id: string }[]>([])
  const uploads = effectScope().run(() => useUploads({ files, upload }))!
  const added = uploads.add(picked('photo.jpg'))
  await vi.runAllTimersAsync()
  await added
  expect([files.value, uploads.running]).toEqual([[{ id: 'photo' }], []])
  vi.useRealTimers()
})

test('a file that the portal never takes isn’t sent, nor reported, each time the network returns', async () => {
  vi.useFakeTimers()
  const network = useNetworkStore()
  const config: PortalRequest = { method: 'POST', url: '', headers: {} }
  const upload = vi
    .fn<() => Promise<{ id: string }>>()
    .mockRejectedValue(new RequestError('', config))
  const uploads = effectScope().run(() => useUploads({ upload }))!
  void uploads.add(picked('film.pdf'))
  const sent: number[] = []
  const notices = new Set<unknown>()
  for (let second = 1; second <= 600; second++) {
    if (second % 10 === 0) network.setStatus(false)
    network.setStatus(true)
    await vi.advanceTimersByTimeAsync(1000)
    sent.push(upload.mock.calls.length)
    for (const toast of toasts) notices.add(toast)
  }
  // It leaves soon at first, and later at most a minute after the network has returned.
  expect([sent[10], sent[539], sent[599]]).toEqual([2, 14, 15])
  expect(notices.size).toBe(1)
  vi.useRealTimers()
})
