import type { StyleValue } from 'vue'

export interface TabItem {
  id: string | number
  title: string
  /** There are new items under the tab. */
  new?: boolean
  status?: string
  class?: string
  style?: StyleValue
}
