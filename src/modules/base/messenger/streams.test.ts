import { effectScope, nextTick, ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { useNetworkStore } from '@/core/offline/network'
import { answerWith } from '@/test-portal'
import { useEventStream } from './streams'

class Stream extends EventTarget {
  static readonly CLOSED = 2
  readyState = 1
  constructor(readonly url: string) {
    super()
    streams.push(this)
  }
  close() {
    this.readyState = Stream.CLOSED
  }
}
let streams: Stream[] = []
const openStreams = () => streams.filter(({ readyState }) => readyState === 1).map(({ url }) => url)

/** Answers the requests for a stream's address, in their order. */
let answers: ((url: string) => void)[] = []
const settle = () => new Promise((resolve) => setTimeout(resolve, 5))

beforeEach(() => {
  streams = []
  answers = []
  vi.stubGlobal('EventSource', Stream)
  useNetworkStore().setStatus(true)
  answerWith({
    'POST /api/v1/mercure': () =>
      new Promise((resolve) => answers.push((url) => resolve({ data: { url } }))),
  })
})

function listen() {
  const topic = ref<string | undefined>('a')
  const received: string[] = []
  const scope = effectScope()
  scope.run(() => useEventStream(() => topic.value, { event: (name) => received.push(name) }))
  return { topic, received, scope }
}

test('a late address of an old topic or a closed screen opens no stream', async () => {
  const { topic, scope } = listen()
  await settle()
  topic.value = 'b'
  await nextTick()
  await settle()
  answers[1]!('b')
  answers[0]!('a')
  await settle()
  expect(openStreams()).toEqual(['b'])
  topic.value = 'c'
  await nextTick()
  await settle()
  expect(openStreams()).toEqual([])
  scope.stop()
  answers[2]!('c')
  await settle()
  expect(streams.map(({ url }) => url)).toEqual(['b'])
})

test('malformed events are ignored; a closed stream is opened again', async () => {
  const { received, scope } = listen()
  await settle()
  answers[0]!('a')
  await settle()
  for (const data of ['{', 'null', '{"data":{}}', '{"name":"messenger.chat.read"}']) {
    streams[0]!.dispatchEvent(new MessageEvent('message', { data }))
  }
  expect(received).toEqual(['messenger.chat.read'])

  vi.useFakeTimers()
  streams[0]!.dispatchEvent(new Event('error'))
  expect(vi.getTimerCount()).toBe(0)
  streams[0]!.readyState = Stream.CLOSED
  streams[0]!.dispatchEvent(new Event('error'))
  expect(vi.getTimerCount()).toBe(1)
  scope.stop()
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})
