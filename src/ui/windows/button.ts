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
export function windowButton(custom: WindowButton, defaults: ButtonSettings) {
  if (!custom) return undefined
  const settings: ButtonSettings = {
    ...defaults,
    size: 'medium',
    ...(custom === true ? {} : custom),
  }
  const { title, ...button } = settings
  return { title, button }
}
