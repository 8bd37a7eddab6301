import type { ButtonIcon, ButtonTheme } from '@/ui/buttons/QvButtonBase.vue'

/** An action of a sheet or menu. */
export interface ActionItem<Close = (answer?: unknown) => void> {
  id?: string | number
  /** HTML; what a user typed goes through `escapeHtml`. */
  title: string
  theme?: ButtonTheme
  icon?: string | ButtonIcon
  /** Without it a tap only closes the menu. */
  onClick?: (close: Close) => unknown
  class?: string
  style?: string | Record<string, string>
  disabled?: boolean
  /** For a choice: whether it is selected. */
  chosen?: boolean
  loading?: boolean
}
