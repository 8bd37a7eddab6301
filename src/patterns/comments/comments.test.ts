import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { defineAppModule } from '@/core/modules/module'
import { setAppModules } from '@/core/modules/registry'
import { setCurrentRouter } from '@/core/router/current'
import { modalsStack } from '@/core/windows/stack'
import QvButtonComment from './QvButtonComment.vue'

test('the count follows the comments window, unless the card shows another item by then', async () => {
  const sharedComponents = { 'comments-window': async () => ({ default: {} }) }
  setAppModules([defineAppModule({ name: 'comments', access: true, sharedComponents })])
  setCurrentRouter(createRouter({ history: createMemoryHistory(), routes: [] }))
  const button = mount(QvButtonComment, {
    props: {
      comments: { count: 3, url: '/lesson/1', new: true },
      commentsModalProps: { articleId: 1, articleType: 'lesson' },
    },
  })
  async function openAndClose(answer?: { commentsTotal: number }, meanwhile = () => {}) {
    await button.get('button').trigger('click')
    await flushPromises()
    const window = modalsStack.pop()!
    expect(window.props).toMatchObject({ articleId: 1, articleType: 'lesson' })
    meanwhile()
    window.listeners.closed(answer)
    await flushPromises()
    return button.text()
  }

  expect(await openAndClose()).toBe('3')
  expect(await openAndClose({ commentsTotal: 4 })).toBe('4')
  const next = { count: 7, url: '/lesson/2' }
  expect(await openAndClose({ commentsTotal: 5 }, () => button.setProps({ comments: next }))).toBe(
    '7',
  )
  expect(button.emitted('update:comments')).toHaveLength(2)
})
