import { config, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { Failure } from '@/core/failure'
import { trackFocus } from '@/core/lost-focus'
import { useAuthStore } from '@/core/session/auth'
import { closeTopmost, closeWindows } from '@/core/windows/close'
import { layers } from '@/core/windows/layers'
import { modalsStack } from '@/core/windows/stack'
import { showToast, showUndoToast, toasts } from '@/core/windows/toast'
import { showConfirm, confirmAndRun } from './show-confirm'
import { menuPlace } from './menu-place'
import { openWindow } from './open-window'
import QvBottomSheet from './QvBottomSheet.vue'
import QvModal from './QvModal.vue'
import QvModalsController from './QvModalsController.vue'
import QvToasts from './QvToasts.vue'
import { showActionSheet } from './show-action-sheet'

config.global.stubs = { transition: false }
trackFocus()

const nameOf = (element: Element | null) => element?.getAttribute('aria-label')
const button = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('.qv-modal-dialog:not([inert]) button')].find(
    (element) => [element.textContent?.trim(), nameOf(element)].includes(name),
  )!
const press = (key: string) =>
  document.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))

function swipe(element: Element, way: number, aside = 0) {
  const touch = (type: string, clientX: number, clientY: number, timeStamp: number) => {
    const event = new Event(type, { bubbles: true })
    const finger = [{ clientX, clientY }]
    for (const [name, value] of Object.entries({
      touches: finger,
      changedTouches: finger,
      timeStamp,
    }))
      Object.defineProperty(event, name, { value })
    element.dispatchEvent(event)
  }
  touch('touchstart', 100, 100, 0)
  touch('touchend', 100 + aside, 100 + way, 100)
}

/** Opens a window and records its events. */
function open(props: Record<string, unknown> = {}) {
  const events: unknown[][] = []
  const listen = (name: string) => (value?: unknown) => void events.push([name, value])
  const window = mount(QvModal, {
    attachTo: document.body,
    props: {
      open: true,
      title: 'Новая цель',
      variant: 'fancy',
      'onUpdate:open': listen('update:open'),
      onOpened: listen('opened'),
      onBeforeClosed: listen('beforeClosed'),
      onClosed: listen('closed'),
      ...props,
    },
    slots: { default: '<p>Провести три встречи</p>' },
  })
  return { window, events }
}

afterEach(async () => {
  toasts.length = 0
  modalsStack.length = 0
  await vi.waitFor(() => expect(layers).toHaveLength(0))
  document.body.innerHTML = ''
})

test('a window emits its events in order, the last ones with its answer', async () => {
  const { window, events } = open()
  await vi.waitFor(() =>
    expect(events).toEqual([
      ['update:open', true],
      ['opened', undefined],
    ]),
  )
  const closed = window.vm.closeModal('saved')
  await nextTick()
  // Still fading out, and inert.
  expect(document.querySelector('.qv-modal-dialog[inert]')).not.toBeNull()
  await closed
  expect(events.slice(2)).toEqual([
    ['beforeClosed', 'saved'],
    ['update:open', false],
    ['closed', 'saved'],
  ])
  expect(document.querySelector('.qv-modal-dialog')).toBeNull()
  window.unmount()
})

type Opened = ReturnType<typeof open>
test.for<[string, (opened: Opened) => unknown, { closeByButton: boolean }]>([
  ['the close button', () => button('Закрыть').click(), { closeByButton: true }],
  [
    'a swipe down over scrolled content',
    () => {
      const window = document.querySelector<HTMLElement>('.qv-modal-container')!
      window.style.overflowY = 'auto'
      window.scrollTop = 50
      swipe(document.querySelector('.qv-modal-header')!, 40)
    },
    { closeByButton: true },
  ],
  [
    'a tap beside it',
    () => document.querySelector<HTMLElement>('.qv-modal-dialog-backdrop')!.click(),
    { closeByButton: false },
  ],
  ['the escape key', () => press('Escape'), { closeByButton: false }],
  ['its parent', ({ window }) => window.setProps({ open: false }), { closeByButton: false }],
])('%s asks the guard first', async ([, leave, options]) => {
  const guard = vi.fn((): unknown => Promise.resolve(true))
  const { window, events } = open({ checkBeforeClose: guard })
  await vi.waitFor(() => expect(events).toHaveLength(2))

  await leave({ window, events })
  expect(guard).toHaveBeenCalledExactlyOnceWith(options)
  expect(events).toHaveLength(2)

  guard.mockReturnValue(true)
  await window.setProps({ open: true })
  await leave({ window, events })
  await vi.waitFor(() => expect(events.at(-1)).toEqual(['closed', undefined]))
  window.unmount()
})

test('a swipe down on the handle calls the guard once, a horizontal one doesn’t', async () => {
  const checkBeforeClose = vi.fn(() => false)
  const sheet = mount(QvBottomSheet, { props: { open: true, checkBeforeClose } })
  await vi.waitFor(() => expect(button('Закрыть')).toBeDefined())
  swipe(button('Закрыть'), 40, 60)
  expect(checkBeforeClose).not.toHaveBeenCalled()
  swipe(button('Закрыть'), 40)
  expect(checkBeforeClose).toHaveBeenCalledOnce()
  sheet.unmount()
})

test.for([
  ['grows and shrinks by swipes up', {}, [true, false]],
  ['keeps its height', { needFullscreen: false }, [false, false]],
] as const)('a sheet %s', async ([, props, heights]) => {
  const sheet = mount(QvBottomSheet, { props: { open: true, disabledSwipeDown: true, ...props } })
  const container = () => document.querySelector('.qv-bottom-sheet')!
  await vi.waitFor(() => expect(container()).not.toBeNull())
  for (const isHigh of heights) {
    swipe(container(), -40)
    await nextTick()
    expect(container().classList.contains('qv-modal-container_high')).toBe(isHigh)
  }
  swipe(container(), 40)
  await nextTick()
  expect(container().closest('[inert]')).toBeNull()
  sheet.unmount()
})

test('the back button doesn’t close a window with a guard; unmounting does', async () => {
  const { window, events } = open({ checkBeforeClose: () => true })
  await vi.waitFor(() => expect(events).toHaveLength(2))
  expect(closeTopmost()).toBe(true)
  expect(layers).toHaveLength(1)
  window.unmount()
  expect(events.slice(2).map(([name]) => name)).toEqual(['beforeClosed', 'update:open', 'closed'])
  expect(events.at(-1)).toEqual(['closed', { closedByForce: true }])
  expect(closeTopmost()).toBe(false)
})

test('opening another page closes all windows whose guards allow it', async () => {
  const below = open()
  const held = open({ checkBeforeClose: () => false })
  const above = open()
  await vi.waitFor(() => expect(above.events).toHaveLength(2))
  closeWindows()
  await vi.waitFor(() => expect(below.events.at(-1)?.[0]).toBe('closed'))
  expect(above.events.at(-1)?.[0]).toBe('closed')
  expect(held.events).toHaveLength(2)
  for (const { window } of [below, held, above]) window.unmount()
})

test('the topmost window gets keys and focus; closing it returns them', async () => {
  const opener = document.body.appendChild(document.createElement('button'))
  opener.focus()
  const below = open({ title: 'Цель' })
  await vi.waitFor(() => expect(nameOf(document.activeElement)).toBe('Цель'))
  const above = open({ title: 'Наставник' })
  await vi.waitFor(() => expect(nameOf(document.activeElement)).toBe('Наставник'))
  const shown = () =>
    [...document.querySelectorAll('.qv-modal-dialog')].map((element) =>
      element.hasAttribute('inert'),
    )
  expect(shown()).toEqual([true, false])

  press('Escape')
  await vi.waitFor(() => expect(above.events.at(-1)?.[0]).toBe('closed'))
  expect(shown()).toEqual([false])
  // The focus follows a moment later.
  await vi.waitFor(() => expect(nameOf(document.activeElement)).toBe('Цель'))
  press('Escape')
  await vi.waitFor(() => expect(below.events.at(-1)?.[0]).toBe('closed'))
  await vi.waitFor(() => expect(document.activeElement).toBe(opener))
  above.window.unmount()
  below.window.unmount()
})

test.for([
  ['Удалить', true],
  ['Отменить', false],
  ['Закрыть', false],
] as const)('a question answered with "%s"', async ([name, answer]) => {
  const controller = mount(QvModalsController)
  const answered = showConfirm({
    title: 'Удаление плана',
    content: 'Удалить план?<img src="x" onerror="alert(1)">',
    ok: { title: 'Удалить' },
    cancel: { title: 'Отменить' },
  })
  await vi.waitFor(() => expect(button(name)).toBeDefined())
  expect(document.body.innerHTML).not.toContain('onerror')
  button(name).click()
  expect(await answered).toBe(answer)
  expect(modalsStack).toHaveLength(0)
  controller.unmount()
})

test('after a failed task the question stays open; success is shown', async () => {
  const controller = mount(QvModalsController)
  const results = [() => Promise.reject(new Failure('500')), async () => {}]
  const done = confirmAndRun({
    title: 'Отправка',
    run: () => results.shift()!(),
    done: { title: 'План на согласовании!' },
  })
  for (const left of [1, 0]) {
    await vi.waitFor(() => expect(button('Понятно').hasAttribute('aria-busy')).toBe(false))
    button('Понятно').click()
    await nextTick()
    button('Понятно').click()
    await vi.waitFor(() => expect(results).toHaveLength(left))
  }
  expect(await done).toBe(true)
  await vi.waitFor(() => expect(document.body.textContent).toContain('План на согласовании!'))
  button('Отлично').click()
  await vi.waitFor(() => expect(modalsStack).toHaveLength(0))
  controller.unmount()
})

test('after a sheet opened by another one the focus returns to the first button', async () => {
  const controller = mount(QvModalsController)
  const opener = document.body.appendChild(document.createElement('button'))
  opener.focus()
  const chosen = vi.fn()
  const next = () =>
    showActionSheet({ title: 'Сортировка', actions: [{ title: 'По алфавиту' }], onClosed: chosen })
  showActionSheet({
    actions: [
      { title: 'Пока не закрывать', onClick: () => {} },
      { title: 'Сортировка', onClick: (close) => (close('sort'), next()) },
    ],
    onClosed: chosen,
  })
  await vi.waitFor(() => expect(button('Сортировка')).toBeDefined())
  button('Пока не закрывать').click()
  button('Сортировка').focus()
  button('Сортировка').click()
  await vi.waitFor(() => expect(chosen).toHaveBeenCalledWith('sort'))
  button('По алфавиту').click()
  await vi.waitFor(() => expect(chosen).toHaveBeenLastCalledWith(undefined))
  await vi.waitFor(() => expect(document.activeElement).toBe(opener))
  controller.unmount()
})

test('if the button that opened a window has disappeared, the page’s title gets the focus', async () => {
  document.body.insertAdjacentHTML('afterbegin', '<h1>Пульс</h1>')
  const opener = document.body.appendChild(document.createElement('button'))
  opener.focus()
  const window = mount(QvModal, { props: { open: true, title: 'Пост', fixed: true } })
  await vi.waitFor(() => expect(nameOf(document.activeElement)).toBe('Пост'))
  opener.remove()
  press('Escape')
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Пульс'))
  window.unmount()
})

test('the end of the session closes modules’ windows, not messages; a failed load is shown', async () => {
  const auth = useAuthStore()
  auth.setToken('secret')
  const controller = mount(QvModalsController)
  const answer = openWindow(async () => ({ default: QvModal }), { title: 'Комментарии' })
  await vi.waitFor(() => expect(modalsStack).toHaveLength(1))
  void showConfirm({ title: 'Сессия закончилась' })
  auth.setToken('')
  expect(await answer).toBeUndefined()
  expect(modalsStack.map(({ props }) => props.title)).toEqual(['Сессия закончилась'])

  expect(await openWindow(() => Promise.reject(new Failure('offline')))).toBeUndefined()
  expect(toasts).toHaveLength(1)
  controller.unmount()
})

test('of two windows whose code is loading the last tapped one opens, and none once the page was left', async () => {
  const controller = mount(QvModalsController)
  const tap = (title?: string) => openWindow(async () => ({ default: QvModal }), { title })
  const answers = [tap('Поздравить Марину'), tap('Поздравить Глеба')]
  expect(await answers[0]).toBeUndefined()
  await vi.waitFor(() =>
    expect(modalsStack.map(({ props }) => props.title)).toEqual(['Поздравить Глеба']),
  )
  button('Закрыть').click()
  await answers[1]
  const next = tap()
  await vi.waitFor(() => expect(modalsStack).toHaveLength(1))
  controller.unmount()
  await next

  const left = tap()
  history.replaceState({ position: 2 }, '')
  expect(await left).toBeUndefined()
  // A link was tapped whose page is still loading.
  const cancelled = tap()
  closeWindows()
  expect(await cancelled).toBeUndefined()
  expect(modalsStack).toHaveLength(0)
})

test('a change can be undone until its toast disappears', async () => {
  vi.useFakeTimers()
  const controller = mount(QvToasts, { attachTo: document.body })
  const ends = ['первая', 'вторая'].map((message) =>
    showUndoToast({ message, undoText: 'Отменить' }),
  )
  await controller.vm.$nextTick()
  await controller.get('button').trigger('click')
  expect(await ends[0]).toBe('undone')
  expect(toasts.map(({ message }) => message)).toEqual(['вторая'])
  vi.advanceTimersByTime(3500)
  expect(await ends[1]).toBe('gone')

  // In the background the phone may end the app before the time is over.
  const last = showUndoToast({ message: 'третья', undoText: 'Отменить' })
  await controller.vm.$nextTick()
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  expect(await last).toBe('gone')

  await showToast({ id: 'files', message: 'Файл больше 10 МБ' })
  await showToast({ id: 'files', message: 'Два файла больше 10 МБ' })
  expect(toasts.map(({ message }) => message)).toEqual(['Два файла больше 10 МБ'])
  expect(await showToast({ message: '' })).toBeUndefined()
  controller.unmount()
  vi.useRealTimers()
})

const screen = { width: 360, height: 640 }
test.for([
  ['bottom-end', { top: 20, left: 300 }, 200, { left: 180, top: 74 }],
  ['bottom-start', { top: 20, left: 300 }, 200, { left: 192, top: 74 }],
  ['bottom', { top: 20, left: 4 }, 200, { left: 8, top: 74 }],
  ['bottom-end', { top: 560, left: 300 }, 200, { left: 180, top: 350 }],
  ['top', { top: 100, left: 160 }, 200, { left: 100, top: 154 }],
  ['bottom-end', { top: 500, left: 300 }, 900, { left: 180, top: 8 }],
] as const)('a menu at %s stays on the screen', ([placement, at, height, place]) => {
  const trigger = { ...at, right: at.left + 40, bottom: at.top + 44 }
  expect(menuPlace(placement, trigger, { width: 160, height }, screen)).toMatchObject(place)
})
