import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, type RouteLocationRaw } from 'vue-router'
// oxlint-disable-next-line no-restricted-imports -- only the whole app knows every page
import { firstRoutes, lateRoutes } from '@/app/routes'
import { whereLinkLeads } from '@/core/links/interceptor'
import { itemPage } from '@/core/modules/item-pages'
import { setAppModules } from '@/core/modules/registry'
import { usePlatformStore } from '@/core/portal/platform'
import { getInApiActions } from '@/core/push/tap'
import { createAppRouter } from '@/core/router/router'
import { answerWith } from '@/test-portal'
// oxlint-disable-next-line no-restricted-imports -- its example company links to all modules
import { createPortal } from '../../portal'
import { modules } from '.'

const router = createAppRouter(firstRoutes(modules), createMemoryHistory(), lateRoutes(modules))

function expectPage(to: RouteLocationRaw): void {
  expect(router.resolve(to).name, `the page of ${JSON.stringify(to)}`).not.toBe('not-found')
}

beforeEach(() => {
  setAppModules(modules)
  answerWith({})
  vi.stubGlobal('open', vi.fn())
  usePlatformStore().$patch({ name: 'school.bereg.ru', baseUrl: 'https://school.bereg.ru' })
})

test.each(modules.filter(({ interceptor }) => interceptor))(
  'links to the portal pages of $name lead to its own',
  ({ interceptor = [] }) => {
    for (const rule of interceptor) {
      // The portal's start page opens as such; the rule for it only stands in the developers' list.
      if (rule.example === '/') continue
      const decision = whereLinkLeads(rule.example)
      if (decision.way !== 'page') throw new Error(`No rule is for ${rule.example}`)
      expect(decision.rule, `the rule for ${rule.example}`).toMatchObject(rule)
      expectPage(decision.to)
    }
  },
)

test('every push notification opens an existing page', async () => {
  const opened = vi.spyOn(router, 'push').mockResolvedValue(undefined)
  vi.spyOn(router, 'replace').mockImplementation(opened)
  for (const { event, action, example } of getInApiActions().values()) {
    await action({ id: 5, ...example }, event)
  }
  for (const [to] of opened.mock.calls) expectPage(to)
})

test.each(modules.flatMap(({ itemPages = {} }) => Object.keys(itemPages)))(
  'an item of the type %s has its page',
  (type) => expectPage(itemPage(type, { id: 5, recordId: 8 })!),
)

test('what the example company shows on home opens in the app', async () => {
  const portal = createPortal({ origin: 'https://school.bereg.ru' })
  portal.world.sessions.set('token', 1)
  const lists = ['_new', '/post/community', '/study/test', '/comments'].map(
    (list) => `dashboard${list}`,
  )
  for (const list of [...lists, 'hotkey/hotkeys']) {
    const address = `https://school.bereg.ru/api/v1/${list}`
    const headers = { Authorization: 'token' }
    const text = await (await portal.fetch(new Request(address, { headers }))).text()
    for (const [, link] of text.matchAll(/"(?:url|linkUrl)":"([^"]+)"/g)) {
      expect(whereLinkLeads(link!).way, `${link} of ${list}`).toBe('page')
    }
  }
})

test('each module names its store in `stores`, or its writes couldn’t wait for the network', () => {
  const sources = import.meta.glob<string>('./*/*/store.ts', {
    eager: true,
    import: 'default',
    query: '?raw',
  })
  const named = modules.flatMap(({ stores = {} }) => Object.keys(stores))
  const isNamed = (source: string) => named.some((id) => source.includes(`defineStore('${id}'`))
  expect(Object.keys(sources).filter((file) => !isNamed(sources[file]!))).toEqual([])
})

test('the portal opens and closes every page with its module, but home', () => {
  const modulesOf = ['/lesson/5', '/task/5', '/'].map((path) => router.resolve(path).meta.module)
  expect(modulesOf).toEqual(['lessons', 'task', undefined])
})
