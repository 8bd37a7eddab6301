import { openAddress } from '@/core/router/current'
import { goBack } from '@/core/router/go-back'

/** Leads to a page in place of this one, or back to it where it stands before this one. */
export function returnTo(path: string): void {
  const [before] = String(history.state?.back ?? '').split('?')
  if (before === path) goBack()
  else openAddress(path, { replace: true })
}
