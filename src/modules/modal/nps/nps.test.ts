import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { answerWith } from '@/test-portal'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { setTexts } from '@/core/texts/texts'
import { modalsStack } from '@/core/windows/stack'
import ModalNps from './components/ModalNps.vue'
import nps from './index'
import { askForRatings } from './invite'
import texts from './texts/ru.json'

connectPortalClient()
setTexts('ru', 'modules', texts)
beforeEach(() => usePlatformStore().$patch({ baseUrl: 'https://portal.example' }))

const survey = (values: (number | null)[], submitted = false) => ({
  url: 'https://other.example/nps/7?from=mail',
  submitted,
  questions: values.map((value, i) => ({
    id: i + 1,
    text: `Вопрос ${i + 1}`,
    value,
    comment: null,
  })),
})

test('skipped questions follow after the last one; all ratings are sent together', async () => {
  const requests = answerWith({
    'GET /nps/7': { data: { nps: survey([null, null, 6]) } },
    'POST /nps/7': { data: { nps: { submitted: true } } },
  })
  mount(ModalNps, { props: { open: true, propsNps: { url: survey([]).url } } })
  await flushPromises()
  const page = document.body
  const button = (name: string) =>
    Array.from(page.querySelectorAll('button')).find((item) => item.textContent?.trim() === name)
  const press = async (name: string) => {
    button(name)!.click()
    await flushPromises()
  }
  const rate = async (value: number) => {
    const scale = page.querySelector<HTMLInputElement>('[role=tabpanel]:not([inert]) [type=range]')!
    scale.value = String(value)
    for (const event of ['input', 'change']) scale.dispatchEvent(new Event(event))
    await flushPromises()
  }
  const shown = () => page.querySelector('[role=tabpanel]:not([inert])')!.textContent

  expect(button('Далее')!.disabled).toBe(true)
  page.querySelectorAll<HTMLElement>('[role=tab]')[2]!.click()
  await flushPromises()
  await press('Далее')
  expect(shown()).toContain('Вопрос 1')
  await rate(0)
  await press('Далее')
  await rate(9)
  await press('Далее')
  expect(shown()).toContain('Вопрос 3')
  await press('Ответить')
  expect(Object.fromEntries(requests.at(-1)!.data)).toEqual({
    'questions[1][value]': '0',
    'questions[2][value]': '9',
    'questions[3][value]': '6',
  })
  expect(page.textContent).toContain('Спасибо за отзыв!')
  expect(button('Отлично')).toBeDefined()
})

test('the start of the app opens no second window for a survey that a push has opened', async () => {
  useAuthStore().$patch({ token: 'secret', userId: 1 })
  answerWith({ 'GET /nps/7': { data: { nps: survey([null]) } } })
  void askForRatings(survey([]).url)
  await vi.waitFor(() => expect(modalsStack).toHaveLength(1))
  await nps.onFirstBootOnline!()
  expect(modalsStack).toHaveLength(1)
})
