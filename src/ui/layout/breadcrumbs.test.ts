import { mount, RouterLinkStub } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { provideBreadcrumbs, useBreadcrumbs } from './breadcrumbs'
import QvBreadcrumbs from './QvBreadcrumbs.vue'

test('parts of a page add their breadcrumbs, sorted by `order`', async () => {
  const Part = defineComponent({ setup: useBreadcrumbs, render: () => null })
  const page = mount(
    defineComponent(() => {
      const { crumbs, add } = provideBreadcrumbs()
      add({ title: 'Уроки', url: '/lessons' })
      return () => [h(QvBreadcrumbs, { crumbs: crumbs.value }), h(Part)]
    }),
    { global: { stubs: { RouterLink: RouterLinkStub } } },
  )
  const shown = async () => {
    await page.vm.$nextTick()
    return page.findAll('.crumb').map((crumb) => crumb.text())
  }
  const { add, reset } = page.getComponent(Part).vm
  add([
    { title: 'Урок', order: 100, key: 'lesson' },
    { title: 'Каталог', order: -200 },
  ])
  expect(await shown()).toEqual(['Каталог', 'Уроки', 'Урок'])
  add({ title: 'Возврат без обид', order: 50, key: 'lesson' })
  expect(await shown()).toEqual(['Каталог', 'Уроки', 'Возврат без обид'])
  reset({ title: 'Темы' })
  expect(await shown()).toEqual(['Уроки', 'Темы'])
  reset([], { keepFirst: false })
  expect(await shown()).toEqual([])
})
