import {
  getCurrentInstance,
  inject,
  onScopeDispose,
  provide,
  type InjectionKey,
  type MaybeRefOrGetter,
} from 'vue'

/** What a form goes out with beside its fields: files, the pictures that were pasted into a text. */
export interface FormPart {
  /** Nothing is missing. */
  readonly allUploaded: boolean
  /** Waits for what is on its way; false when something has failed, which its writer is told. */
  finish: () => Promise<boolean>
  /** The form is thrown away. */
  discard?: () => void
}

interface FormAround {
  /** The name of its draft. */
  name: MaybeRefOrGetter<string>
  parts: Set<FormPart>
}
const around: InjectionKey<FormAround> = Symbol('form')

/** For whatever stands in the component of a form, however deep. */
export function provideForm(form: FormAround): void {
  if (getCurrentInstance()) provide(around, form)
}

/** The form around this component, which goes out with its parts. */
export function useFormAround() {
  const form = inject(around, undefined)
  return {
    name: form?.name ?? '',
    /** While this component is there. */
    join(part: FormPart): void {
      form?.parts.add(part)
      onScopeDispose(() => form?.parts.delete(part))
    },
  }
}
