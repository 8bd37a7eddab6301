import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { answerWith } from '@/test-portal'
import DesktopHomePage from './DesktopHomePage.vue'

connectPortalClient()
beforeEach(() => usePlatformStore().$patch({ baseUrl: 'https://portal.example' }))

const router = createRouter({
  history: createMemoryHistory(),
  routes: [{ path: '/', component: {} }],
})

async function open(data?: object) {
  answerWith({ 'GET /api/v1/dashboard_new': data && { data } })
  const page = mount(DesktopHomePage, { global: { plugins: [router] } })
  await flushPromises()
  return page
}
const banner = { id: 1, image: 'sea.png', title: 'Отпуск', text: 'Как уйти в него' }

test('banners show their texts, and a button only if they have a link', async () => {
  const linked = { ...banner, id: 2, linkUrl: '/news/3', linkTitle: 'Читать' }
  const page = await open({ banners: { banners: [linked, { ...banner, linkUrl: '' }] } })
  await vi.waitFor(() => expect(page.findAll('.banner')).toHaveLength(2))
  const words = page.findAll('.banner').map((shown) => shown.text())
  expect(words[0]).toMatch(/Отпуск.*Как уйти в него.*Читать/s)
  expect(words[1]).toContain('Как уйти в него')
  expect(page.findAll('.banner button')).toHaveLength(1)
})

test('without a network the last banners stay', async () => {
  await open({ banners: { banners: [banner] } })
  const page = await open()
  expect(page.get('.banner').text()).toContain('Отпуск')
  expect(page.get('h1').text()).toBe('Главная')
})
