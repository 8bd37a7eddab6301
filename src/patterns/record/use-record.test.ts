import { effectScope, reactive } from 'vue'
import { expect, test } from 'vitest'
import { useRecord } from './use-record'

test('a record that a link names by a code is found by its own id, also when it is read anew', async () => {
  const known: Record<string, { id: number; title: string }> = reactive({})
  const asked: unknown[] = []
  const { record, refresh } = effectScope().run(() =>
    useRecord({
      id: () => 'zg0d7r',
      find: (id) => known[id],
      async load(id) {
        asked.push(id)
        return (known[15] = { id: 15, title: `Read ${asked.length}` })
      },
    }),
  )!
  expect(record.value).toBeUndefined()
  await refresh()
  expect(record.value).toEqual({ id: 15, title: 'Read 2' })
  expect(asked).toEqual(['zg0d7r', 'zg0d7r'])
})
