import { ref, toValue, type MaybeRefOrGetter, type Ref } from 'vue'
import { onBeforeRouteUpdate } from 'vue-router'
import { useLeaveQuestion, type LeaveQuestion } from '../forms/leave-question'

/**
 * Whoever leaves the page of a changed form is asked first. Call `begin()` once the form holds what the
 * page opened with, and again when it was saved.
 */
export function useChangedForm(
  form: MaybeRefOrGetter<Record<string, unknown>>,
  question: () => LeaveQuestion,
  /** The changes are on their way: nothing is lost by leaving. */
  isSending?: Readonly<Ref<boolean>>,
) {
  const start = ref<string>()
  const isChanged = () => start.value !== undefined && start.value !== contentOf(toValue(form))

  const { mayLeave, isLeaving } = useLeaveQuestion(() => !isSending?.value && isChanged(), question)
  // A link to the same editor for something else builds it anew.
  onBeforeRouteUpdate((to, from) => to.path === from.path || mayLeave(to))

  return {
    isChanged,
    isLeaving,
    begin: (held: object = toValue(form)) => void (start.value = contentOf(held)),
  }
}

/** What a reader gets of the form: words and media. A word set in bold is no change. */
export function contentOf(form: object): string {
  return JSON.stringify(form, (_name, value: unknown) =>
    typeof value === 'string' && value.includes('<') ? content(value) : value,
  )
}

function content(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  const media = [...body.querySelectorAll('[src]')].map((element) => element.getAttribute('src'))
  return [body.textContent?.replaceAll(/\s+/g, ' ').trim(), ...media].join('\n')
}
