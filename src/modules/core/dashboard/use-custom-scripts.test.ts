import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, useTemplateRef } from 'vue'
import { build } from '@/core/build'
import { usePlatformStore } from '@/core/portal/platform'
import { useCustomScripts } from './use-custom-scripts'

const phone = vi.hoisted(() => ({ change: (_isActive: boolean) => {}, isListening: false }))
vi.mock('@/core/phone/app', () => ({
  onAppState(change: (isActive: boolean) => void) {
    Object.assign(phone, { change, isListening: true })
    return () => (phone.isListening = false)
  },
}))

const text = '<style>.a { color: red }</style><p>Not for the page</p><script src="/a.js"></script>'

const events: string[] = []
for (const name of ['inserted', 'deleted', 'paused', 'resumed']) {
  addEventListener(`customScripts:${name}`, () => events.push(name))
}
const newEvents = () => events.splice(0).join(' ')
const attached = () =>
  Array.from(document.querySelectorAll('[data-custom-script=dashboard]'), (it) => it.localName)

function openPage() {
  const page = {
    template: '<main ref="root"><h1>Home</h1></main>',
    setup() {
      const root = useTemplateRef<HTMLElement>('root')
      useCustomScripts('dashboard', () => root.value)
    },
  }
  return mount(page, { attachTo: document.body })
}

beforeEach(() => {
  vi.useFakeTimers()
  // The test environment loads no scripts and warns of each.
  vi.spyOn(process.stderr, 'write').mockReturnValue(true)
  usePlatformStore().$patch({ baseUrl: 'https://portal.example', customScripts: text })
})
afterEach(() => vi.useRealTimers())

test('the portal’s scripts are added to the page and removed with it', async () => {
  const page = openPage()
  expect(attached()).toEqual([])
  vi.advanceTimersByTime(100)
  expect([attached(), newEvents()]).toEqual([['script', 'style'], 'inserted'])

  // A new text replaces the old one, an empty text removes it.
  usePlatformStore().setCustomScripts('<style>.b { color: blue }</style>')
  await nextTick()
  expect([attached(), newEvents()]).toEqual([[], 'deleted'])
  vi.advanceTimersByTime(100)
  expect([attached(), newEvents()]).toEqual([['style'], 'inserted'])
  usePlatformStore().setCustomScripts(null)
  await nextTick()
  vi.advanceTimersByTime(100)
  expect([attached(), newEvents()]).toEqual([[], 'deleted'])
  page.unmount()
})

test('scripts are inserted again after more than ten minutes in the background', () => {
  const page = openPage()
  vi.advanceTimersByTime(100)
  newEvents()
  for (const [minutes, heard] of [
    [5, 'paused resumed'],
    [11, 'paused resumed deleted inserted'],
  ] as const) {
    phone.change(false)
    vi.advanceTimersByTime(minutes * 60_000)
    phone.change(true)
    vi.advanceTimersByTime(100)
    expect([attached().length, newEvents()]).toEqual([2, heard])
  }
  page.unmount()
  expect([attached(), newEvents(), phone.isListening]).toEqual([[], 'deleted', false])
})

const own = '<script src="/x.js"></script>'
const foreign = '<script src="//cdn.example/x.js"></script>'

test.each([
  // Over plain http the script could have been replaced on its way.
  ['http://portal.example', `${own}<style></style>`, true, ''],
  ['https://portal.example', '<script src="http://cdn.example/x.js"></script>', true, ''],
  ['http://localhost:8200', `${own}<script src="x.js"></script>`, false, 'script script'],
  // Inline and foreign scripts run only with the build's setting.
  ['https://portal.example', `${own}${foreign}<script>1</script>`, false, 'script'],
  ['https://portal.example', `${own}${foreign}<script>1</script>`, true, 'script script script'],
])(
  'on %s, of %s (any script allowed: %s) these run: %s',
  (baseUrl, customScripts, any, expected) => {
    Object.assign(build, { anyPortalScripts: any })
    usePlatformStore().$patch({ baseUrl, customScripts })
    const page = openPage()
    vi.advanceTimersByTime(100)
    expect(attached().join(' ')).toBe(expected)
    page.unmount()
    newEvents()
    Object.assign(build, { anyPortalScripts: false })
  },
)

test('a page that is left at once gets no scripts', () => {
  openPage().unmount()
  vi.advanceTimersByTime(1000)
  expect([attached(), newEvents()]).toEqual([[], 'deleted'])
})
