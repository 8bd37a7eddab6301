import {
  getCurrentInstance,
  inject,
  onScopeDispose,
  provide,
  type InjectionKey,
  type MaybeRefOrGetter,
} from 'vue'

/** Uploads that a form waits for: files or pictures pasted into a text. */
export interface FormPart {
  /** Whether all uploads are done. */
  readonly allUploaded: boolean
  /** Waits for running uploads. Resolves with false after an error, which is shown to the user. */
  finish: () => Promise<boolean>
  /** Called when the form is discarded. */
  discard?: () => void
}

interface FormAround {
  /** Name of the form's draft. */
  name: MaybeRefOrGetter<string>
  parts: Set<FormPart>
}
const around: InjectionKey<FormAround> = Symbol('form')

/** Makes the form available to all components inside it. */
export function provideForm(form: FormAround): void {
  if (getCurrentInstance()) provide(around, form)
}

/** The form around this component, which waits for its uploads. */
export function useFormAround() {
  const form = inject(around, undefined)
  return {
    name: form?.name ?? '',
    /** Adds uploads until the component is unmounted. */
    join(part: FormPart): void {
      form?.parts.add(part)
      onScopeDispose(() => form?.parts.delete(part))
    },
  }
}
