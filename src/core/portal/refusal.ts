import { Failure } from '@/core/failure'
import type { ToastOptions } from '@/core/windows/toast'

/** An error whose message is a text for the user. */
export class Refusal extends Failure {
  override name = 'Refusal'

  constructor(
    message: string,
    /** Where its toast hides nothing that the user needs now. */
    readonly position?: ToastOptions['position'],
  ) {
    super(message)
  }
}
