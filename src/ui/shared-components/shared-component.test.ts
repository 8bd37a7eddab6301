import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { defineAppModule } from '@/core/modules/module'
import { useModulesStore } from '@/core/modules/modules'
import { setAppModules } from '@/core/modules/registry'
import { modalsStack } from '@/core/windows/stack'
import { SharedComponent, openSharedWindow } from './shared-component'

const part = {
  default: {
    props: ['userId'],
    emits: ['quizAnswered'],
    template: `<button @click="$emit('quizAnswered')">{{ userId }}</button>`,
  },
}
const load = async () => part

const open = (name: string, disabled = false) =>
  useModulesStore().setModulesAccess([{ name, disabled }])

beforeEach(() => {
  modalsStack.length = 0
  setAppModules([
    defineAppModule({
      name: 'messenger',
      access: false,
      sharedComponents: { 'messenger-button': load, 'messenger-window': load },
    }),
    defineAppModule({
      name: 'quiz',
      access: false,
      sharedComponents: { 'review-block': { load, evenIfClosed: true } },
    }),
  ])
})

test("another module's component is shown while that module is open", async () => {
  const button = mount(SharedComponent<'messenger-button'>, {
    props: { name: 'messenger-button', userId: 5 },
  })
  expect(button.text()).toBe('')
  open('messenger')
  await flushPromises()
  expect(button.text()).toBe('5')
  open('messenger', true)
  await nextTick()
  expect(button.text()).toBe('')
})

test('a component declared `evenIfClosed` is always shown and emits its events', async () => {
  const onQuizAnswered = vi.fn()
  const block = mount(SharedComponent<'review-block'>, {
    props: { name: 'review-block', reviewQuiz: {}, title: '', availability: true, onQuizAnswered },
  })
  await flushPromises()
  await block.get('button').trigger('click')
  expect(onQuizAnswered).toHaveBeenCalledOnce()
})

test("another module's window opens with its props, and not while the module is closed", async () => {
  expect(await openSharedWindow('messenger-window', { userId: 5 })).toBeUndefined()
  expect(modalsStack).toHaveLength(0)
  open('messenger')
  const answer = openSharedWindow('messenger-window', { userId: 5 })
  await flushPromises()
  expect(modalsStack[0]).toMatchObject({ component: part.default, props: { userId: 5 } })
  modalsStack[0]!.listeners.closed('sent')
  expect(await answer).toBe('sent')
})
