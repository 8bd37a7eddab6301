import type { ButtonIcon, ButtonTheme } from '@/ui/buttons/QvButtonBase.vue'

/** One action of a sheet or of a menu. */
export interface ActionItem<Close = (answer?: unknown) => void> {
  id?: string | number
  /** HTML; what a user typed goes through `escapeHtml`. */
  title: string
  theme?: ButtonTheme
  icon?: string | ButtonIcon
  /** Without it a tap only closes. */
  onClick?: (close: Close) => unknown
  class?: string
  style?: string | Record<string, string>
  disabled?: boolean
  /** One of several to choose from: whether it is the chosen one. */
  chosen?: boolean
  loading?: boolean
}
