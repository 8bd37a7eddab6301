import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { pictureNames } from '.'
import QvPicture from './QvPicture.vue'

test('every picture has its size at once and its drawing once that has loaded', async () => {
  const pictures = pictureNames.map((name) => mount(QvPicture, { props: { name } }))
  for (const picture of pictures) expect(picture.attributes('viewBox')).toMatch(/^\d+ \d+ \d+ \d+$/)

  await vi.waitFor(() => {
    for (const picture of pictures) expect(picture.find('path').exists()).toBe(true)
  })
  // Text would need four languages, and ids clash if a picture is on a page twice.
  for (const picture of pictures) expect(picture.html()).not.toMatch(/<text| id="|NaN|undefined/)
})

test('nothing is drawn for an empty or unknown name', () => {
  for (const name of ['', 'nobody-drew-this', 'constructor']) {
    expect(mount(QvPicture, { props: { name } }).find('svg').exists()).toBe(false)
  }
})
