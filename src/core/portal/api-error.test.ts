import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import { apiError, usePageErrors } from './api-error'

test('what fails after its page was left breaks no other page', () => {
  const page = effectScope()
  const report = page.run(usePageErrors)!
  page.stop()
  report(new Error('Time-out'))
  expect(apiError.isActive).toBe(false)

  effectScope().run(usePageErrors)!(new Error('Time-out'))
  expect(apiError.showErrorPage).toBe(true)
})
