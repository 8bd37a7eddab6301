import { Failure } from '@/core/failure'
import { askPushPermission, pushPermission, registerForPushes } from '@/core/phone/push'
import { usePushStore } from './push'

/** The user is asked once per start, not after every sign-in. */
let hasAsked = false

export async function requestPushPermission(): Promise<void> {
  let permission = await pushPermission()
  if (permission.startsWith('prompt') && !hasAsked) {
    hasAsked = true
    permission = await askPushPermission()
    usePushStore().setPermission(permission === 'granted')
  }
  if (permission !== 'granted') throw new Failure('User denied permissions!')
  await registerForPushes()
}
