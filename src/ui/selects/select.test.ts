import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '@/core/failure'

const { showToast } = vi.hoisted(() => {
  // Opens the list as a popover: happy-dom has none of the framework's windows.
  Object.assign(HTMLElement.prototype, { showPopover() {} })
  return { showToast: vi.fn<(toast: { message: string }) => Promise<void>>(async () => {}) }
})
vi.mock('@/core/windows/toast', () => ({ showToast }))

const { useNetworkStore } = await import('@/core/offline/network')
const { RequestError } = await import('@/core/portal/http')
const { default: QvSelect } = await import('./QvSelect.vue')

const options = ['Продажи', 'Сервис', 'Логистика'].map((title, value) => ({ value, title }))
let select: VueWrapper

beforeEach(() => {
  vi.useFakeTimers()
  showToast.mockReset()
})
afterEach(() => {
  select.unmount()
  vi.useRealTimers()
})

/** A select whose parent passes its values back. */
async function open(props: Record<string, unknown>) {
  select = mount(QvSelect, {
    attachTo: document.body,
    props: {
      options,
      placeholder: 'Отделы',
      ...props,
      'onUpdate:value': (value: unknown) => select.setProps({ value }),
      'onUpdate:valueOptions': (valueOptions: unknown) => select.setProps({ valueOptions }),
    },
  })
  await press('[role=combobox]')
}
const press = (where: string) => select.get(where).trigger('click')
const field = () => select.get('[role=combobox]').text()
const rows = () => select.findAll('[role=option]').map((row) => row.text())
const ticked = () => select.findAll('[aria-selected=true]').map((row) => row.text())
async function choose(title: string) {
  await select
    .findAll('[role=option]')
    .find((row) => row.text() === title)!
    .trigger('click')
}
async function type(text: string) {
  await select.get('input').setValue(text)
}

test('a single choice is applied at once and closes the list', async () => {
  await open({})
  await choose('Сервис')
  expect(select.emitted('update:value')).toEqual([[1]])
  expect(select.emitted('update:valueOptions')).toEqual([[options[1]]])
  expect(select.find('[role=option]').exists()).toBe(false)
  expect(field()).toBe('Сервис')
})

test('closing the list drops a choice that was not applied', async () => {
  await open({ multiple: true, waitApply: true, value: [0] })
  await choose('Сервис')
  await choose('Продажи')
  await press('[role=combobox]')
  expect(select.emitted('update:value')).toBeUndefined()
  expect(select.emitted('apply')).toBeUndefined()
  expect(select.emitted('decline')).toHaveLength(1)
  await press('[role=combobox]')
  expect(ticked()).toEqual(['Продажи'])
})

test.each([
  { multiple: false, value: 1, cleared: null },
  { multiple: true, value: [1], cleared: [] },
])('a form keeps a cleared choice: %o', async ({ cleared, ...props }) => {
  await open({ ...props, canClearField: true })
  await press('[aria-label="Очистить"]')
  expect(select.emitted('update:value')).toEqual([[cleared]])
  expect(ticked()).toEqual([])
})

test.each([
  { multiple: false, value: null, chosen: 1 },
  { multiple: true, value: [], chosen: [1] },
])('a choice with a button waits until something is chosen: %o', async ({ chosen, ...props }) => {
  await open({ ...props, waitApply: true })
  const apply = () => select.findAll('button').at(-1)!
  expect(apply().attributes('disabled')).toBeDefined()
  await choose('Сервис')
  await apply().trigger('click')
  expect(select.emitted('update:value')).toEqual([[chosen]])
  if (!props.multiple) return
  // Nothing is a choice, too, if it removes an earlier one.
  await press('[role=combobox]')
  await choose('Сервис')
  await apply().trigger('click')
  expect(select.emitted('update:value')!.at(-1)).toEqual([[]])
})

test('no more than `max` options can be chosen, and no fewer than `min` applied', async () => {
  await open({ multiple: true, waitApply: true, min: 2, max: 2, value: null })
  const apply = () => select.findAll('button').at(-1)!
  await choose('Логистика')
  expect(apply().attributes('disabled')).toBeDefined()
  await choose('Продажи')
  await choose('Сервис')
  expect(showToast.mock.lastCall?.[0].message).toBe('Больше выбрать нельзя')
  await apply().trigger('click')
  expect(select.emitted('update:value')).toEqual([[[2, 0]]])
  expect(field()).toBe('Отделы • 2')
})

test('a chosen search result stays in the list', async () => {
  const searchMethod = vi.fn(async (text: string) =>
    text ? [{ value: 7, title: 'Закупки' }] : [{ value: 0, title: 'Продажи' }],
  )
  await open({ options: [], multiple: true, useSearch: true, searchPreload: true, searchMethod })
  await flushPromises()
  expect(rows()).toEqual(['Продажи'])
  await type('за')
  await type('зак ')
  await vi.advanceTimersByTimeAsync(299)
  expect(searchMethod).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(searchMethod.mock.lastCall?.[0]).toBe('зак')
  await choose('Закупки')
  await type('')
  expect(rows()).toEqual(['Продажи', 'Закупки'])
  expect(ticked()).toEqual(['Закупки'])
})

test.each([
  { name: 'load', useSearch: false },
  { name: 'load', useSearch: true },
  { name: 'searchMethod', useSearch: true },
])('an empty list says whether its options load, have failed to or are none: %o', async (kind) => {
  const answers: { resolve: (found: typeof options) => void; reject: (error: Error) => void }[] = []
  const load = () =>
    new Promise((resolve, reject) => {
      answers.push({ resolve, reject })
    })
  await open({ options: [], [kind.name]: load, useSearch: kind.useSearch })
  const list = () => select.get('.qv-select-list')
  expect(list().find('ion-spinner').exists()).toBe(true)
  const config = { method: 'GET' as const, url: '', headers: {} }
  const data = { message: 'Выбор уже закрыт' }
  for (const [error, text] of [
    [new Failure('The portal is down'), 'Не удалось загрузить данные'],
    [new RequestError('', config, { status: 403, data, config }), data.message],
  ] as const) {
    answers.at(-1)!.reject(error)
    await flushPromises()
    expect(list().text()).toContain(text)
    await list().findAll('button').at(-1)!.trigger('click')
  }
  answers.at(-1)!.resolve([])
  await flushPromises()
  expect(list().text()).toContain('Ничего не найдено')
})

test('a tap outside closes the list, but not the window around it', async () => {
  const leaveWindow = vi.fn()
  const backdrop = document.createElement('div')
  backdrop.className = 'qv-modal-dialog-backdrop'
  backdrop.addEventListener('click', leaveWindow)
  document.body.append(backdrop)
  await open({})
  backdrop.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  // Unlike `click()`, a tap has a `detail`.
  backdrop.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 }))
  await flushPromises()
  expect([rows(), leaveWindow.mock.calls]).toEqual([[], []])
  backdrop.click()
  expect(leaveWindow).toHaveBeenCalledOnce()
  backdrop.remove()
})

test('an answer to an earlier search text is dropped; a failed search is repeated when the network is back', async () => {
  let isDown = true
  const answers: Record<string, (found: typeof options) => void> = {}
  const searchMethod = (text: string) =>
    text === 'сбой' && isDown
      ? Promise.reject(new Failure('The portal is down'))
      : new Promise<typeof options>((resolve) => (answers[text] = resolve))
  await open({ useSearch: true, searchMethod })
  await type('п')
  await vi.advanceTimersByTimeAsync(300)
  await type('с')
  await vi.advanceTimersByTimeAsync(300)
  answers['с']!([options[1]!])
  await flushPromises()
  answers['п']!([options[0]!])
  await flushPromises()
  expect(rows()).toEqual(['Сервис'])
  await type('сбой')
  expect(rows()).toEqual([])
  await vi.advanceTimersByTimeAsync(300)
  expect(rows()).toEqual(['Сервис'])

  isDown = false
  for (const isOnline of [false, true]) {
    useNetworkStore().setStatus(isOnline)
    await flushPromises()
  }
  await vi.advanceTimersByTimeAsync(300)
  answers['сбой']!([options[0]!])
  await flushPromises()
  expect(rows()).toEqual(['Продажи'])
})
