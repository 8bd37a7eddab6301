import { toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { UserAvatar } from '@/core/session/user-record'
import type { SelectOption, SelectValue } from '@/ui/selects/option'

/** One criterion by which the portal can filter a list, as it describes them itself. */
export interface FilterDefinition {
  /** The parameter of the list's call. */
  name: string
  label: string
  /** 'choice', 'date_interval' or 'checkbox'; whatever else it is, one types it. */
  type?: string
  options?: readonly FilterOption[] | null
  /** Where the portal searches the options. */
  url?: string | null
  multiple?: boolean
  /** The options are people. */
  users?: boolean
  /** A box that is ticked until somebody unticks it. */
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
 * What stands in the form. A period has three entries: the days under `name[from]` and `name[to]`,
 * and under `name_temp` the text that its field shows.
 */
export type FilterForm = Record<string, SelectValue | readonly SelectValue[] | boolean | undefined>

/** The filter as parameters of the list's call; without any the list isn't filtered. */
export type FilterFormValues = FilterForm

/** Elsewhere `users` is a list, which is empty where the portal sends none: here that is no "yes". */
export const readFilters = (sent: readonly FilterDefinition[] | null): FilterDefinition[] =>
  toArray(sent, { users: false })

/** Nothing was chosen or typed. A box that was unticked again and an emptied choice count as filled. */
export function isFormEmpty(form: FilterForm): boolean {
  return Object.values(form).every((value) => value === undefined || value === null || value === '')
}

export function filterValues(form: FilterForm): FilterFormValues {
  return Object.fromEntries(
    Object.entries(form).filter(([name, value]) => value && !name.includes('_temp')),
  )
}

export function filterChoices({ options, users }: FilterDefinition): FilterChoice[] {
  return toArray(options).map((option) => ({
    ...option,
    value: option.id,
    title: option.text,
    // Names are no HTML.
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
