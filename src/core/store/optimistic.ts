import { showError } from '@/core/portal/show-error'
import { isQueued, EditConflict } from '@/core/offline/offline-error'
import { waitForOutcome } from '@/core/offline/outcomes'
import { isCancel, isNotFound } from '@/core/portal/http'
import { olderAnswers } from '@/core/portal/in-flight'
import { t } from '@/core/texts'
import type { Id } from './entities'

/**
 * Optimistic updates: a like or bookmark shows with the tap and is reverted when the portal refuses it. Entity
 * tables have them built in (`table.change`).
 */
export interface OptimisticRecords<T extends object> {
  /**
   * Shows the change, sends it and returns whether it was accepted or queued. Changes of the same fields are sent
   * one after the other. `confirmed` reads the new values from the answer.
   */
  change<Answer>(
    id: Id,
    patch: Partial<T>,
    send: () => Promise<Answer>,
    confirmed?: (answer: Answer) => Partial<T> | undefined,
  ): Promise<boolean>
  /**
   * Shows values that are newer than all answers under way, as what the answer to a write says about a record. Only a
   * change that is still being sent is newer: it falls back to them if it is refused.
   */
  putNewest(id: Id, values: Partial<T>): void
  /** An answer without the fields that were changed after it was requested. */
  withoutOlder<Given extends Partial<T>>(id: Id, record: Given): Given
}

interface RecordAccess<T extends object> {
  read: (id: Id) => T | undefined
  write: (id: Id, patch: Partial<T>) => void
  /** Removes a record that the portal no longer has. */
  remove?: (id: Id) => void
}

/** The portal's values, if they were changed elsewhere. */
const newestIn = (refusal: unknown) =>
  refusal instanceof EditConflict ? refusal.newest : undefined

interface Pending {
  /** The values to restore if the change is refused. */
  fallback: object
  last: Promise<unknown>
}

export function optimisticRecords<T extends object>({
  read,
  write,
  remove,
}: RecordAccess<T>): OptimisticRecords<T> {
  /** By the id and the names of the fields. */
  const pending = new Map<string, Pending>()
  /** By id: the changed fields, and whether an older answer may still bring their old values. */
  const changed = new Map<string, Map<string, () => boolean>>()

  function protect(id: Id, fields: string[], isOlderComing: () => boolean): void {
    const kept = changed.get(String(id)) ?? new Map<string, () => boolean>()
    for (const field of fields) kept.set(field, isOlderComing)
    changed.set(String(id), kept)
  }

  /** Keeps a queued change until the portal has answered, and reverts it if it was refused. */
  async function keepQueued(
    id: Id,
    patch: Partial<T>,
    { current, isLast, request }: { current: Pending; isLast: () => boolean; request: string },
  ) {
    const { refusal } = await waitForOutcome(request)
    if (!refusal) current.fallback = patch
    if (remove && isNotFound(refusal)) return remove(id)
    protect(id, Object.keys(patch), olderAnswers())
    const present = (read(id) ?? {}) as Partial<T>
    const shown = Object.keys(patch).map((field) => present[field as keyof T])
    const isShown = JSON.stringify(shown) === JSON.stringify(Object.values(patch))
    // A later change to the same value may still be accepted.
    if (refusal && isShown && isLast()) write(id, { ...current.fallback, ...newestIn(refusal) })
  }

  return {
    async change(id, patch, send, confirmed) {
      const fields = Object.keys(patch)
      const key = `${id}/${fields.join()}`
      const shown = read(id) as Record<string, unknown> | undefined
      const current = pending.get(key) ?? {
        fallback: Object.fromEntries(fields.map((field) => [field, shown?.[field]])),
        last: Promise.resolve(),
      }
      pending.set(key, current)
      protect(id, fields, () => true)
      write(id, patch)

      // After the end of the session later changes aren't sent: they would go out for the next user.
      const sent = current.last.then(send, (error) =>
        isCancel(error) ? Promise.reject(error) : send(),
      )
      current.last = sent
      const isLast = () => current.last === sent
      let isQueuedWrite = false
      try {
        const answer = await sent
        current.fallback = { ...patch, ...confirmed?.(answer) }
        if (isLast()) write(id, current.fallback)
        return true
      } catch (error) {
        if (isQueued(error)) {
          // Until the portal has answered, later changes have the same fallback.
          void keepQueued(id, patch, { current, isLast, request: error.id }).finally(
            () => isLast() && pending.delete(key),
          )
          isQueuedWrite = true
          return true
        }
        if (!isLast() || isCancel(error)) return false
        const isGone = remove && isNotFound(error)
        if (isGone) remove(id)
        else write(id, { ...current.fallback, ...newestIn(error) })
        showError(error, isGone ? t('services.catchServerErrors.gone') : undefined)
        return false
      } finally {
        if (isLast() && !isQueuedWrite) {
          pending.delete(key)
          protect(id, fields, olderAnswers())
        }
      }
    },

    putNewest(id, values) {
      const fields = Object.keys(values)
      const current = pending.get(`${id}/${fields.join()}`)
      if (current) current.fallback = values
      else {
        write(id, values)
        protect(id, fields, olderAnswers())
      }
    },

    withoutOlder(id, record) {
      const fields = changed.get(String(id))
      if (!fields) return record
      const kept = { ...record } as Record<string, unknown>
      for (const [field, isOlderComing] of fields) {
        if (isOlderComing()) delete kept[field]
        else fields.delete(field)
      }
      if (fields.size === 0) changed.delete(String(id))
      return kept as typeof record
    },
  }
}
