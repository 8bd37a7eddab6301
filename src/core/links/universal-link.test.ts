import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, withDirectives } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { usePlatformStore } from '@/core/portal/platform'
import { setCurrentRouter } from '@/core/router/current'
import { vUniversalLink, type UniversalLink } from './universal-link'

test('a route opens a page of the app, a string a page of the portal', async () => {
  const open = vi.fn()
  vi.stubGlobal('open', open)
  // In a browser <b id="androidBridge"> in a text creates this global variable.
  vi.stubGlobal('androidBridge', document.createElement('b'))
  usePlatformStore().$patch({ baseUrl: 'https://bereg.ru' })
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: {} },
      { path: '/user/:id', name: 'user', component: {} },
    ],
  })
  setCurrentRouter(router)
  await router.push('/')
  const push = vi.spyOn(router, 'push')

  const Link = (props: UniversalLink) => withDirectives(h('a'), [[vUniversalLink, props]])
  Link.inheritAttrs = false
  const link = mount(Link, { props: { href: { name: 'user', params: { id: 5 } } } })
  expect(link.attributes('href')).toBe('/user/5')
  await link.trigger('click')
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/user/5'))
  await link.trigger('click')
  expect(push, 'the open page isn’t opened again').toHaveBeenCalledOnce()

  await link.setProps({ href: '/user/7' })
  await link.trigger('click')
  await vi.waitFor(() => expect(open).toHaveBeenCalledOnce())
  const [address, , features] = open.mock.calls[0]!
  expect(address, 'without a session the page itself opens').toBe('https://bereg.ru/user/7')
  expect(features, 'the opened page has no access to the app').toContain('noopener')
})
