import type { ButtonIcon, ButtonSize, ButtonTheme } from '@/ui/buttons/QvButtonBase.vue'

/** Settings that differ from the window's default button. */
export interface ButtonSettings {
  title?: string
  theme?: ButtonTheme
  size?: ButtonSize
  icon?: string | ButtonIcon
  wrapText?: boolean
  disabled?: boolean
}

/** True: the default button; false: none. */
export type WindowButton = boolean | ButtonSettings

/** Properties of a button, if there is one. */
export function windowButton(wanted: WindowButton, usual: ButtonSettings) {
  if (!wanted) return undefined
  const settings: ButtonSettings = { ...usual, size: 'medium', ...(wanted === true ? {} : wanted) }
  const { title, ...button } = settings
  return { title, button }
}
