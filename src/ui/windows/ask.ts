import { isQueued } from '@/core/offline/offline-error'
import { showAlert, showResultAlert, type AlertOptions, type ResultOptions } from './show-alert'

type Question = Pick<AlertOptions, 'title' | 'content' | 'ok' | 'cancel' | 'checkBeforeClose'>

/** Asks and waits: true only when the user agreed. */
export function ask({ ok = true, cancel = true, ...question }: Question): Promise<boolean> {
  return new Promise((resolve) => {
    showAlert({ ...question, ok, cancel, onClosed: (answer) => resolve(answer === true) })
  })
}

interface Task extends Question {
  /** Fails by rejecting or by the failure in its `RequestResult`. */
  run: () => Promise<unknown>
  /** What to say when it is done. */
  done?: ResultOptions
}

/**
 * Asks, runs and tells. "Ok" shows that the task is at work; when it fails the question stays, to be
 * tried again. True when it was done, or waits for the network.
 */
export function askAndRun({ run, done, ok = true, cancel = true, ...question }: Task) {
  let outcome: Promise<Outcome> | undefined
  return new Promise<boolean>((resolve) => {
    showAlert({
      ...question,
      ok,
      cancel,
      async onOkClick(close, setLoading) {
        setLoading(true)
        outcome = outcomeOf(run)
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

async function outcomeOf(run: () => Promise<unknown>): Promise<Outcome> {
  try {
    const result = await run()
    return Array.isArray(result) && result[1] instanceof Error ? 'failed' : 'done'
  } catch (error) {
    return isQueued(error) ? 'queued' : 'failed'
  }
}
