import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { setAppModules } from '@/core/modules/registry'
import { setCurrentRouter } from '@/core/router/current'
import { remountForNewRecord } from '@/core/router/page-params'
import { useSettingsStore } from '@/core/router/settings'
import QvArticlePlanNavigation from './QvArticlePlanNavigation.vue'
import QvLinks, { type MaterialLink } from './QvLinks.vue'

test('a passed test shows its points, other materials only those that can still be earned', () => {
  const links: [type: string, status: string, score: number, sign: '+10' | 'check' | ''][] = [
    ['test/test', 'none', 10, '+10'],
    ['test/test', 'success', 10, '+10'],
    ['test/test', 'complete', 0, 'check'],
    ['test/test', 'fail', 10, ''],
    ['lesson/lesson', 'none', 10, '+10'],
    ['lesson/lesson', 'complete', 10, 'check'],
    ['lesson/lesson', 'fail', 10, ''],
  ]
  const show = (needScore: boolean) =>
    mount(QvLinks, {
      props: {
        links: [
          ...links.map(([type, status, score], id): MaterialLink => ({ id, type, status, score })),
          { id: 99, type: 'video/video' },
        ],
        needScore,
      },
    })
      .findAll('.chip')
      .map((chip) => (chip.find('svg').exists() ? 'check' : (/\+\d+/.exec(chip.text())?.[0] ?? '')))

  expect(show(true)).toEqual(links.map(([, , , sign]) => sign))
  expect(show(false)).toEqual(['', 'check', 'check', '', '', 'check', ''])
})

test('the next step replaces the open one and belongs to the same plan', async () => {
  const component = { template: '<i />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/plan', component: { ...component } },
      { path: '/lesson/:id', name: 'full-lesson', component },
    ],
  })
  setCurrentRouter(router)
  remountForNewRecord(router)
  setAppModules([{ name: 'lessons', access: true, itemPages: { lesson: '/lesson/:id' } }])
  await router.push('/plan')
  await router.push('/lesson/1')

  const step = { type: 'lesson', planId: 31, title: '' }
  const navigation = mount(QvArticlePlanNavigation, {
    props: {
      selected: { type: 'lesson', id: 1 },
      items: [
        { ...step, id: 1, status: {} },
        { ...step, id: 2, status: {} },
        { ...step, id: 3, status: { status: 'locked' } },
      ],
    },
  })
  await navigation.get('button').trigger('click')
  await flushPromises()
  expect(router.currentRoute.value.fullPath).toBe('/lesson/2?contextType=plan&contextId=31')
  // The page of the next lesson is created again: it begins at its top.
  expect(useSettingsStore().reloadRouterCounter).toBe(1)
  // The lesson's own chip doesn't open it again, without the plan.
  const links = [2, 3].map((id) => ({ id, type: 'lesson/lesson' }))
  expect(mount(QvLinks, { props: { links } }).findAll('button')).toHaveLength(1)

  await navigation.setProps({ selected: { type: 'lesson', id: 2 } })
  await navigation.findAll('button')[1]!.trigger('click')
  await flushPromises()
  expect(router.currentRoute.value.params.id).toBe('2')

  router.back()
  await flushPromises()
  expect(router.currentRoute.value.path).toBe('/plan')
})
