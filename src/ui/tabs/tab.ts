import type { StyleValue } from 'vue'

export interface TabItem {
  id: string | number
  title: string
  /** Something new waits behind the tab. */
  new?: boolean
  status?: string
  class?: string
  style?: StyleValue
}
