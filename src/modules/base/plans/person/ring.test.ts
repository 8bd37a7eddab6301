import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import QvRadialProgress from './QvRadialProgress.vue'

test('the ring tells a change only when it moves before one’s eyes', async () => {
  const ring = mount(QvRadialProgress)
  await ring.setProps({ progress: { total: 40, changed: 12 } })
  expect(ring.find('.change').exists()).toBe(false)
  await ring.setProps({ progress: { total: 40, changed: 12 } })
  expect(ring.find('.change').exists()).toBe(false)
  await ring.setProps({ progress: { total: 52, changed: 12 } })
  expect(ring.find('.change').text()).toBe('+12')
})
