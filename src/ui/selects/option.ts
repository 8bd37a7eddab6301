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
  /** The title is to be read as it stands: a person's name, something a user typed. */
  isText?: boolean
  icon?: string | OptionIcon
  iconSrc?: string
}

/** What a caller may draw in place of parts of the list. */
export interface ListSlots<Option> {
  /** In place of the search field. */
  searchInput?(props: { text: string; search: (text: string) => void }): unknown
  searchTip?(): unknown
  optionsList?(props: {
    options: (Option & { selected: boolean })[]
    isEmptySearch: boolean
    onOptionClick: (option: Option) => void
  }): unknown
  /** All that stands in a row. */
  optionItem?(props: { option: Option; selected: boolean }): unknown
  optionIcon?(props: { option: Option }): unknown
  option?(props: { option: Option }): unknown
}

export type SearchMethod<Option> = (
  text: string,
  options: readonly Option[],
) => readonly Option[] | null | undefined | Promise<readonly Option[] | null | undefined>

/** What `QvIcon` takes; nothing for an option without an icon. */
export function iconOf({ icon }: SelectOption) {
  const { size = '24px', ...picture }: OptionIcon =
    typeof icon === 'object' ? icon : { name: icon ?? '' }
  return picture.name ? { ...picture, width: size, height: size } : undefined
}

/** The caption as safe HTML, with every match of the search text in bold. */
export function titleHtml(option: Pick<SelectOption, 'title' | 'isText'>, search = ''): string {
  const html = option.isText ? escapeHtml(option.title) : cleanHtml(option.title)
  return search.trim() ? markMatches(html, escapeHtml(search.trim())) : html
}

function markMatches(html: string, wanted: string): string {
  const literal = wanted.replaceAll(/[$()*+.?[\\\]^{|}]/g, String.raw`\$&`)
  // Tags and entities are stepped over, so nothing inside them counts as a match.
  const pieces = new RegExp(`(${literal})|<(?:"[^"]*"|[^">])*>|&\\w+;`, 'gi')
  return html.replaceAll(pieces, (piece, match?: string) => (match ? `<b>${match}</b>` : piece))
}

interface ChoiceLook<Option> {
  multiple?: boolean
  placeholder: string
  titleTemplate?: (options: readonly Option[], count: number) => string
}

/** What the field of a select says about its choice. */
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
  const wanted = text.trim().toLowerCase()
  return options.filter(({ title, isText }) =>
    (isText ? title : plainText(title)).toLowerCase().includes(wanted),
  )
}

/** Several lists as one; of options with the same value the first stays. */
export function joinOptions<Option extends SelectOption>(...lists: (readonly Option[])[]) {
  const all = new Map<SelectValue, Option>()
  for (const option of lists.flat()) if (!all.has(option.value)) all.set(option.value, option)
  return [...all.values()]
}
