import { Failure } from '@/core/failure'
import { askPushPermission, pushPermission, registerForPushes } from '@/core/phone/push'
import { isFirstTime } from '@/core/session/restart'
import { usePushStore } from './push'

/** Asks the user once per start, not after every sign-in. */
export async function requestPushPermission(): Promise<void> {
  let permission = await pushPermission()
  if (permission.startsWith('prompt') && isFirstTime('asked for pushes')) {
    permission = await askPushPermission()
    usePushStore().setPermission(permission === 'granted')
  }
  if (permission !== 'granted') throw new Failure('User denied permissions!')
  await registerForPushes()
}
