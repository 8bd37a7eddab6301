import { isQueued } from '@/core/offline/offline-error'
import { showError } from '@/core/portal/show-error'
import { showAlert, showResultAlert, type AlertOptions, type ResultOptions } from './show-alert'

type Question = Pick<AlertOptions, 'title' | 'content' | 'ok' | 'cancel' | 'checkBeforeClose'>

/** Asks and waits: true only when the user agreed. */
export function showConfirm({ ok = true, cancel = true, ...question }: Question): Promise<boolean> {
  return new Promise((resolve) => {
    showAlert({ ...question, ok, cancel, onClosed: (answer) => resolve(answer === true) })
  })
}

interface Task extends Question {
  run: () => Promise<unknown>
  /** Words for a failure of which the portal says no more. */
  failed?: (error: unknown) => string | undefined
  /** What to say when it is done. */
  done?: ResultOptions
}

/**
 * Asks, runs and tells how it ended. "Ok" shows that the task is at work; when it fails the question
 * stays, to be tried again. True when it was done, or waits for the network.
 */
export function confirmAndRun({ run, failed, done, ok = true, cancel = true, ...question }: Task) {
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
      // Whoever leaves early still learns how it ended.
      async onClosed() {
        const ended = (await outcome) ?? 'failed'
        if (ended === 'done' && done) showResultAlert(done)
        resolve(ended !== 'failed')
      },
    })
  })
}

type Outcome = 'done' | 'queued' | 'failed'

async function outcomeOf(run: Task['run'], wordsFor: Task['failed']): Promise<Outcome> {
  try {
    await run()
    return 'done'
  } catch (error) {
    showError(error, wordsFor?.(error))
    return isQueued(error) ? 'queued' : 'failed'
  }
}
