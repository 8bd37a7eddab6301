import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { defineComponent, ref } from 'vue'
import QvChoiceList from './QvChoiceList.vue'

const options = ['A', 'B', 'C'].map((title, i) => ({ value: i + 1, title, isText: true }))

it.each([
  { name: 'one answer', props: {}, start: [], taps: [0, 1, 1], answers: [[1], [2], [2]] },
  {
    name: 'one answer that a second tap clears',
    props: { clearable: true },
    start: [],
    taps: [0, 1, 1],
    answers: [[1], [2], []],
  },
  {
    name: 'several in the order of the list, with ids that came as text',
    props: { multiple: true },
    start: ['2'],
    taps: [2, 0, 1],
    answers: [
      [2, 3],
      [1, 2, 3],
      [1, 3],
    ],
  },
])('$name', async ({ props, start, taps, answers }) => {
  const chosen = ref<(string | number)[]>(start)
  const page = mount(
    defineComponent({
      components: { QvChoiceList },
      setup: () => ({ options, props, chosen }),
      template: '<QvChoiceList v-bind="props" v-model:value="chosen" :options />',
    }),
    { attachTo: document.body },
  )
  const inputs = page.findAll('input')
  for (const [i, tap] of taps.entries()) {
    inputs[tap]!.element.click()
    await page.vm.$nextTick()
    expect(chosen.value).toEqual(answers[i])
    expect(inputs.flatMap(({ element }, at) => (element.checked ? at + 1 : []))).toEqual(answers[i])
  }
  page.unmount()
})
