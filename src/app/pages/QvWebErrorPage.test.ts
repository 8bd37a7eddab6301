import { mount } from '@vue/test-utils'
import { afterEach, expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { apiError, setApiError } from '@/core/portal/api-error'
import { setCurrentRouter } from '@/core/router/current'
import QvWebErrorPage from './QvWebErrorPage.vue'

afterEach(() => setApiError(null))

test.each([
  [404, ['404', 'К сожалению, такой страницы нет :(']],
  [403, ['403', 'Нет доступа']],
  [500, ['500', 'Произошла ошибка!\nНо мы уже о ней знаем.']],
  [null, ['501', 'Произошла ошибка!\nНо мы уже о ней знаем.']],
  [200, ['Ошибка']],
])('the status %s shows as %j', (status, headings) => {
  setApiError({ status, showErrorPage: true })
  const page = mount(QvWebErrorPage)
  expect(page.findAll('h1, h3').map((heading) => heading.text())).toEqual(headings)
})

test('on home the button clears the error', async () => {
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
