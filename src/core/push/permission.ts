import { Failure } from '@/core/failure'
import { askPushPermission, pushPermission, registerForPushes } from '@/core/phone/push'
import { usePushStore } from './push'

/** Once a run: whoever declined isn't asked again after the next sign-in. */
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
