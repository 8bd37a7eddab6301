import { firstIcons } from './first'
import type { IconName } from './icons'
import { lateIcons } from './late'

/** The names of all icons. Importing this loads them all. */
export const iconNames = (
  [...Object.keys(firstIcons), ...Object.keys(lateIcons)] as IconName[]
).sort()
