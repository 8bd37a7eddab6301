import { toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { UserAvatar } from '@/core/session/user-record'
import type { SelectOption, SelectValue } from '@/ui/selects/option'

/** A filter as the portal defines it. */
export interface FilterDefinition {
  /** Query parameter of the list's request. */
  name: string
  label: string
  /** 'choice', 'date_interval' or 'checkbox'. Any other type is a text field. */
  type?: string
  options?: readonly FilterOption[] | null
  /** The endpoint that searches the options. */
  url?: string | null
  multiple?: boolean
  /** The options are people. */
  users?: boolean
  /** The checkbox is ticked at first. */
  checked?: boolean
}

export interface FilterOption {
  id: SelectValue
  text: string
  avatar?: UserAvatar
}

export interface FilterChoice extends SelectOption {
  avatar?: UserAvatar
}

/**
 * Values of the form. A period has three: the days under `name[from]` and `name[to]`, and the text of its
 * field under `name_temp`.
 */
export type FilterForm = Record<string, SelectValue | readonly SelectValue[] | boolean | undefined>

/** Query parameters of the list's request. It is unfiltered without any. */
export type FilterFormValues = FilterForm

/** `normalizeAnswer` takes an empty `users` for a list, which it is in other answers. Here it means no. */
export const readFilters = (sent: readonly FilterDefinition[] | null): FilterDefinition[] =>
  toArray(sent, { users: false })

/** Whether the form is untouched. An unticked box and an emptied choice count as filled. */
export const isFormEmpty = (form: FilterForm) =>
  Object.values(form).every((value) => (value ?? '') === '')

export function filterValues(form: FilterForm): FilterFormValues {
  return Object.fromEntries(
    Object.entries(form).filter(([name, value]) => value && !name.includes('_temp')),
  )
}

/** Whether the values leave out anything. An emptied choice doesn't. */
export const isFiltering = (values: FilterFormValues) =>
  Object.values(values).some((value) => !Array.isArray(value) || value.length > 0)

export function filterChoices({ options, users }: FilterDefinition): FilterChoice[] {
  return toArray(options).map((option) => ({
    ...option,
    value: option.id,
    title: option.text,
    // Names are plain text.
    isText: users,
  }))
}

/** Searches the options of a choice on the portal; the next search cancels the one before it. */
export function choiceSearch(definition: FilterDefinition) {
  const { url } = definition
  if (!url) return undefined
  let last: AbortController | undefined
  return async (term: string) => {
    last?.abort()
    last = new AbortController()
    const { data } = await portalHttpClient.get<FilterOption[]>(url, {
      params: { term: term || undefined },
      signal: last.signal,
    })
    return filterChoices({ ...definition, options: data })
  }
}
