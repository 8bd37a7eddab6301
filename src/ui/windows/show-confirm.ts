import { isQueued } from '@/core/offline/offline-error'
import { dismissErrorToast, showError } from '@/core/portal/show-error'
import { trackPage } from '@/core/router/current'
import { showAlert, showResultAlert, type AlertOptions, type ResultOptions } from './show-alert'

type Question = Pick<AlertOptions, 'title' | 'content' | 'ok' | 'cancel' | 'checkBeforeClose'>

/** Asks the user. Resolves with true only if they agreed. */
export function showConfirm({ ok = true, cancel = true, ...question }: Question): Promise<boolean> {
  return new Promise((resolve) => {
    showAlert({ ...question, ok, cancel, onClosed: (answer) => resolve(answer === true) })
  })
}

interface Task extends Question {
  run: () => Promise<unknown>
  /** Text for an error without the portal's reason. */
  failed?: (error: unknown) => string | undefined
  /** Shown after success. */
  done?: Omit<ResultOptions, 'isOnPage'>
}

/**
 * Asks, then runs a task and shows its result. After an error the question stays open for another try.
 * Resolves with true if the task was done or waits for the network.
 */
export function confirmAndRun({ run, failed, done, ok = true, cancel = true, ...question }: Task) {
  const isOnPage = trackPage()
  let outcome: Promise<Outcome> | undefined
  return new Promise<boolean>((resolve) => {
    showAlert({
      ...question,
      ok,
      cancel,
      async onOkClick(close, setLoading) {
        setLoading(true)
        outcome = outcomeOf(run, failed)
        if ((await outcome) !== 'failed') close()
        setLoading(false)
      },
      // Also shows the result if the user closed the question early.
      async onClosed() {
        const ended = (await outcome) ?? 'failed'
        if (ended === 'done' && done) showResultAlert({ isOnPage, ...done })
        resolve(ended !== 'failed')
      },
    })
  })
}

type Outcome = 'done' | 'queued' | 'failed'

async function outcomeOf(run: Task['run'], wordsFor: Task['failed']): Promise<Outcome> {
  dismissErrorToast()
  try {
    await run()
    return 'done'
  } catch (error) {
    showError(error, wordsFor?.(error))
    return isQueued(error) ? 'queued' : 'failed'
  }
}
