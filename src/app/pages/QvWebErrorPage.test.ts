import { mount } from '@vue/test-utils'
import { afterEach, expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { apiError, setApiError } from '@/core/portal/api-error'
import { setCurrentRouter } from '@/core/router/current'
import QvWebErrorPage from './QvWebErrorPage.vue'

afterEach(() => setApiError(null))

test.each([
  [404, '404', 'errors.404_web.title'],
  [403, '403', 'errors.refused.title'],
  [500, '500', 'errors.default_web.title'],
  [null, '501', 'errors.default_web.title'],
])('the status %s is told as %s', (status, code, title) => {
  setApiError({ status, showErrorPage: true })
  const page = mount(QvWebErrorPage)
  expect([page.get('h1').text(), page.get('h3').text()]).toEqual([code, title])
})

test('when home itself has failed the way home builds it anew', async () => {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/', component: {} }],
  })
  setCurrentRouter(router)
  await router.push('/')
  setApiError({ status: 500, showErrorPage: true })
  await mount(QvWebErrorPage).get('button').trigger('click')
  expect(apiError.showErrorPage).toBe(false)
})
