import type { Paged } from '../lists/paged'

/** One tab of a feed with its own list, as the module's store keeps it. */
export interface FeedCategory<Item> {
  id: string | number
  title: string
  /** Something new waits in it. */
  new?: boolean
  list: Paged<Item>
}
