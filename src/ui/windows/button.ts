import type { ButtonIcon, ButtonSize, ButtonTheme } from '@/ui/buttons/QvButtonBase.vue'

/** A button of a shared window: its caption and how it differs from the usual one. */
export interface ButtonSettings {
  title?: string
  theme?: ButtonTheme
  size?: ButtonSize
  icon?: string | ButtonIcon
  wrapText?: boolean
  disabled?: boolean
}

/** True: the usual button; false: none. */
export type WindowButton = boolean | ButtonSettings

/** The caption and the properties of a button, or nothing. */
export function windowButton(wanted: WindowButton, usual: ButtonSettings) {
  if (!wanted) return undefined
  const settings: ButtonSettings = { ...usual, size: 'medium', ...(wanted === true ? {} : wanted) }
  const { title, ...button } = settings
  return { title, button }
}
