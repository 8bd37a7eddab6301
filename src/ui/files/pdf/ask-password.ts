import { openWindow } from '@/ui/windows/open-window'
import PasswordWindow from './PasswordWindow.vue'

/** Asks for the password of a document. Nothing: the user gave up. */
export function askPassword(wasWrong: boolean): Promise<string | undefined> {
  return openWindow<string>(PasswordWindow, { wasWrong })
}
