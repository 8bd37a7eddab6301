import { firstIcons } from './first'
import type { IconName } from './icons'
import { lateIcons } from './late'

/** Every icon there is; loads all of them, so only the page that shows them all imports this. */
export const iconNames = (
  [...Object.keys(firstIcons), ...Object.keys(lateIcons)] as IconName[]
).sort()
