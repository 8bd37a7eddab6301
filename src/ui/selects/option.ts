import { cleanHtml } from '@/core/html/clean'
import { escapeHtml, plainText } from '@/core/html/text'

export type SelectValue = string | number | null

interface OptionIcon {
  name: string
  class?: string
  size?: string
  color?: string
}

export interface SelectOption {
  value: SelectValue
  /** HTML of the portal, unless `isText` says otherwise. */
  title: string
  /** The title is plain text, such as a name or something a user has typed. */
  isText?: boolean
  icon?: string | OptionIcon
  iconSrc?: string
}

/** What a list without options shows. */
export type ListState = 'loading' | 'failed' | 'empty'

/** Slots that replace parts of the list. */
export interface ListSlots<Option> {
  /** Replaces the search field. */
  searchInput?(props: { text: string; search: (text: string) => void }): unknown
  searchTip?(): unknown
  optionsList?(props: {
    options: (Option & { selected: boolean })[]
    isEmptySearch: boolean
    onOptionClick: (option: Option) => void
  }): unknown
  /** Replaces the content of a row. */
  optionItem?(props: { option: Option; selected: boolean }): unknown
  optionIcon?(props: { option: Option }): unknown
  option?(props: { option: Option }): unknown
}

export type SearchMethod<Option> = (
  text: string,
  options: readonly Option[],
) => readonly Option[] | null | undefined | Promise<readonly Option[] | null | undefined>

/** The props of `QvIcon`, or undefined for an option without an icon. */
export function iconOf({ icon }: SelectOption) {
  const { size = '24px', ...picture }: OptionIcon =
    typeof icon === 'object' ? icon : { name: icon ?? '' }
  return picture.name ? { ...picture, width: size, height: size } : undefined
}

/** The title as safe HTML, with matches of the search text in bold. */
export function titleHtml(option: Pick<SelectOption, 'title' | 'isText'>, search = ''): string {
  const html = option.isText ? escapeHtml(option.title) : cleanHtml(option.title)
  return search.trim() ? markMatches(html, escapeHtml(search.trim())) : html
}

function markMatches(html: string, searchText: string): string {
  const literal = searchText.replaceAll(/[$()*+.?[\\\]^{|}]/g, String.raw`\$&`)
  // Skips tags and entities, so nothing inside them is a match.
  const pieces = new RegExp(`(${literal})|<(?:"[^"]*"|[^">])*>|&\\w+;`, 'gi')
  return html.replaceAll(pieces, (piece, match?: string) => (match ? `<b>${match}</b>` : piece))
}

interface ChoiceLook<Option> {
  multiple?: boolean
  placeholder: string
  titleTemplate?: (options: readonly Option[], count: number) => string
}

/** The text of a select's field, as safe HTML. */
export function choiceHtml<Option extends SelectOption>(
  chosen: readonly Option[],
  count: number,
  { multiple, placeholder, titleTemplate }: ChoiceLook<Option>,
): string {
  if (titleTemplate) {
    const isText = chosen.some((option) => option.isText)
    return titleHtml({ title: titleTemplate(chosen, count), isText })
  }
  if (!multiple) return chosen[0] ? titleHtml(chosen[0]) : ''
  return count > 0 ? titleHtml({ title: `${placeholder} • ${count}`, isText: true }) : ''
}

export function findByTitle<Option extends SelectOption>(text: string, options: readonly Option[]) {
  const searchText = text.trim().toLowerCase()
  return options.filter(({ title, isText }) =>
    (isText ? title : plainText(title)).toLowerCase().includes(searchText),
  )
}

/** Joins lists. Of options with the same value the first one stays. */
export function joinOptions<Option extends SelectOption>(...lists: (readonly Option[])[]) {
  const all = new Map<SelectValue, Option>()
  for (const option of lists.flat()) if (!all.has(option.value)) all.set(option.value, option)
  return [...all.values()]
}
