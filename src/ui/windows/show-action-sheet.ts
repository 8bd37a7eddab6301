import { pushModal } from '@/core/windows/stack'
import type { ActionItem } from './action'
import type { ButtonSettings } from './button'
import type { CloseGuard } from './modal'
import QvModalActionsheet from './QvModalActionsheet.vue'

interface ActionSheetOptions {
  title?: string
  actions: readonly ActionItem[]
  /** A button below the actions; without `onClick` it closes the sheet with false. */
  submitAction?: ButtonSettings & Pick<ActionItem, 'onClick'>
  checkBeforeClose?: CloseGuard
  onClosed?: (answer: unknown) => unknown
  onBeforeClosed?: (answer: unknown) => unknown
}

/** Shows actions in a sheet at the bottom of the screen. */
export function showActionSheet({
  onClosed = () => {},
  onBeforeClosed,
  ...props
}: ActionSheetOptions): void {
  pushModal('actionsheet', {
    component: QvModalActionsheet,
    props: { ...props, open: true },
    listeners: { closed: onClosed, beforeClosed: onBeforeClosed },
  })
}
