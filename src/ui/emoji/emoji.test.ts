import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { useEmojisStore } from './emojis'
import { answerWith } from '@/test-portal'
import EmojiPanel from './EmojiPanel.vue'

const smiles = Array.from({ length: 250 }, (_, id) => ({ id, img: `/${id}.svg` }))
const categories = [{ systemName: 'faces', name: 'Лица', smiles }]

/** Replaces the browser's `IntersectionObserver`. */
function mockObservers() {
  const observers: ((isNear: boolean, cell: Element) => void)[] = []
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(observe: IntersectionObserverCallback) {
        observers.push((isIntersecting, target) =>
          observe([{ isIntersecting, target } as IntersectionObserverEntry], this as never),
        )
      }
      observe() {}
      disconnect() {}
    },
  )
  return observers
}

test('emoji are requested once, and again after an error', async () => {
  const emojis = useEmojisStore()
  answerWith({})
  await expect(emojis.load()).rejects.toThrow('Network Error')
  const requests = answerWith({ 'GET /api/v1/comment/graphics': { data: categories } })
  await Promise.all([emojis.load(), emojis.load()])
  await emojis.load()
  expect(requests).toHaveLength(1)
  expect(requests[0]!.params).toEqual({ type: 'smiles' })
})

test('only emoji near the visible part are drawn; the others keep their height', async () => {
  const observers = mockObservers()
  useEmojisStore().categories = categories
  const panel = mount(EmojiPanel)
  await nextTick()
  const lists = panel.findAll('.qv-lazy-list')
  expect(lists.map((list) => list.findAll('.cell').length)).toEqual([104, 104, 42])

  const cell = lists[0]!.find<HTMLElement>('.cell')
  expect(cell.find('button').exists()).toBe(false)
  observers[0]!(true, cell.element)
  await nextTick()
  await cell.find('button').trigger('click')
  expect(panel.emitted('pick')).toEqual([['/0.svg']])

  vi.spyOn(cell.element, 'offsetHeight', 'get').mockReturnValue(52)
  observers[0]!(false, cell.element)
  await nextTick()
  expect(cell.find('button').exists()).toBe(false)
  expect(cell.element.style.minHeight).toBe('52px')
})
