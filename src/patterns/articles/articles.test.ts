import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import ArticleBody from './ArticleBody.vue'

test('nine pictures are shown; the last one is counted with the hidden ones', () => {
  const gallery = Array.from({ length: 12 }, (_, i) => ({ image: `${i}.jpg`, preview: `${i}.jpg` }))
  const page = mount(ArticleBody, { props: { article: { gallery } } })
  expect(page.findAll('img')).toHaveLength(9)
  expect(page.text()).toContain('+4')
})
