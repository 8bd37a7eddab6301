import { expect, test } from 'vitest'
import { RequestError } from '@/core/portal/http'
import { usePlatformStore } from '@/core/portal/platform'
import { answerWith } from '@/test-portal'
import { usePasswordChange } from './use-password-change'

/** Results of the next requests. Further ones succeed. */
type Fate = 'arrives' | 'is lost' | 'answer lost' | 'too many tries'

test.each<[outcome: string, current: 'old' | 'wrong', fates: Fate[]]>([
  ['changed', 'old', ['is lost']],
  ['changed', 'old', ['answer lost']],
  ['no answer', 'old', ['answer lost', 'is lost']],
  ['wrong current one', 'wrong', ['is lost']],
  // The portal hasn't checked the password: it doesn't count as changed.
  ['refused', 'wrong', ['is lost', 'arrives', 'too many tries']],
])('a new password, %s: the %s one was typed as the current one, %j', async (...row) => {
  const [outcome, current, fates] = row
  usePlatformStore().isPasswordVerificationRequired = true
  let saved = 'old'
  const refuse = (field: string) => ({ data: { result: false, error: { [field]: ['No'] } } })
  answerWith({
    'POST /api/v1/user/password_verification': async (request) => {
      const fate = fates.shift()
      if (fate === 'is lost') throw new RequestError('Network Error', request)
      if (fate === 'too many tries') return refuse('user_change_password')
      if (request.data.get('current_password') !== saved) return refuse('current_password')
      const sent = request.data.get('password[password]')
      if (sent === saved) return refuse('password')
      saved = sent
      if (fate === 'answer lost') throw new RequestError('Network Error', request)
      return { data: { result: true } }
    },
  })
  const answer = await usePasswordChange(true)('new', 'new', current)
  const result = () => {
    if (!answer) return 'no answer'
    if (answer.result) return 'changed'
    return answer.ofCurrent.length > 0 ? 'wrong current one' : 'refused'
  }
  expect(result()).toBe(outcome)
})
