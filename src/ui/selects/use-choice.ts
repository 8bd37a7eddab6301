import { computed, shallowRef, watch, type Ref } from 'vue'
import { showToast } from '@/core/windows/toast'
import { t } from '@/core/texts'
import { joinOptions, type SelectOption, type SelectValue } from './option'

export type Chosen = SelectValue | readonly SelectValue[] | undefined

interface Rules {
  multiple?: boolean
  min: number
  max: number
}

/**
 * The ticked options of an open list. They follow the applied value until the user changes them, and reach
 * the parent by `apply` only.
 */
export function useChoice<Option extends SelectOption>(
  value: Ref<Chosen>,
  valueOptions: Ref<Option | readonly Option[] | undefined>,
  rules: () => Rules,
  loadedOptions: () => readonly Option[],
) {
  const ticked = shallowRef<readonly SelectValue[]>([])
  /** Options that were ticked, as the search that found them may be over. */
  const remembered = shallowRef<readonly Option[]>([])

  const toList = <Item>(value: Item | readonly Item[] | undefined): readonly Item[] =>
    Array.isArray(value) ? value : value === undefined ? [] : [value as Item]
  /** Null may be the value of an option, but not of a multiple choice. */
  const applied = computed(() =>
    toList(rules().multiple ? (value.value ?? undefined) : value.value),
  )

  /** For a single choice 5 and "5" are the same. */
  function isSame(a: SelectValue, b: SelectValue) {
    return a === b || (!rules().multiple && a !== null && b !== null && String(a) === String(b))
  }
  const has = (values: readonly SelectValue[], option: Option) =>
    values.some((value) => isSame(value, option.value))

  /** Listed even if neither `options` nor the current search has them. */
  const kept = computed(() =>
    joinOptions(toList(valueOptions.value ?? undefined), remembered.value),
  )
  function recordsOf(values: readonly SelectValue[]): Option[] {
    const all = joinOptions(kept.value, loadedOptions())
    return values.flatMap((value) => all.find((option) => isSame(value, option.value)) ?? [])
  }
  const tickedOptions = computed(() => recordsOf(ticked.value))
  const appliedOptions = computed(() => recordsOf(applied.value))

  const drop = () => (ticked.value = applied.value)
  // Compares the content: a parent may pass a new array at each render, which must not undo what the user
  // has ticked.
  watch(() => applied.value.join('\n'), drop, { immediate: true })

  function toggle(option: Option) {
    const { multiple, max } = rules()
    if (!multiple) {
      ticked.value = [option.value]
    } else if (has(ticked.value, option)) {
      ticked.value = ticked.value.filter((value) => !isSame(value, option.value))
    } else if (ticked.value.length >= max) {
      void showToast({
        message: t('common.max_amount_selected'),
        duration: 2000,
        // Not at the bottom, where the apply button is.
        position: 'top',
        showCloseButton: true,
      })
    } else {
      ticked.value = [...ticked.value, option.value]
    }
    remembered.value = joinOptions(remembered.value, [option])
  }

  function apply() {
    const options = tickedOptions.value
    const values = ticked.value
    // Never undefined, which stored forms and JSON would drop.
    value.value = rules().multiple ? values : (values[0] ?? null)
    valueOptions.value = rules().multiple ? options : options[0]
  }

  function clear() {
    ticked.value = []
    apply()
  }

  /** Whether there is a choice that can be applied. */
  const isAllowed = computed(() => {
    const { multiple, min, max } = rules()
    if (!multiple) return tickedOptions.value.length > 0
    const { length } = ticked.value
    // None removes the earlier choice, if there is one.
    return length >= min && length <= max && length + applied.value.length > 0
  })
  return {
    ticked,
    applied,
    appliedOptions,
    kept,
    isAllowed,
    isTicked: (option: Option) => has(ticked.value, option),
    toggle,
    apply,
    drop,
    clear,
  }
}
