import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import QvRadialProgress from './QvRadialProgress.vue'

test('the ring shows a change only when its total changes on screen', async () => {
  const ring = mount(QvRadialProgress)
  await ring.setProps({ progress: { total: 40, changed: 12 } })
  expect(ring.find('.change').exists()).toBe(false)
  await ring.setProps({ progress: { total: 40, changed: 12 } })
  expect(ring.find('.change').exists()).toBe(false)
  // Portals may send the result of a division.
  await ring.setProps({ progress: { total: 52.3333333, changed: 12.3333333 } })
  expect(ring.find('.change').text()).toBe('+12')
  expect(ring.find('b').text()).toBe('52%')
})
