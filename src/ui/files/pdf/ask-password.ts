import { openWindow } from '@/ui/windows/open-window'
import PasswordWindow from './PasswordWindow.vue'

/** Asks for a document's password. Undefined: the user cancelled. */
export function askPassword(wasWrong: boolean): Promise<string | undefined> {
  return openWindow<string>(PasswordWindow, { wasWrong })
}
