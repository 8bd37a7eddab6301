import { Failure } from '@/core/failure'
import type { ToastOptions } from '@/core/windows/toast'

/** Why something couldn't be done, in words for the person: the portal itself has told no reason. */
export class Refusal extends Failure {
  override name = 'Refusal'

  constructor(
    message: string,
    /** Its toast leaves free what has to be looked at now. */
    readonly position?: ToastOptions['position'],
  ) {
    super(message)
  }
}
