import { coerceTo, toArray } from '@/core/portal/answer'

export const channels = ['notice', 'push', 'email'] as const
export type Channel = (typeof channels)[number]

/** On or off; null or missing: the channel isn't available. */
type Channels = Partial<Record<Channel, boolean | null>>

/** A setting, or a block of settings, which may be grouped by recipient. */
export interface NotificationConfigNode extends Channels {
  type: 'block' | 'recipient' | 'config'
  name: string
  label: string
  items?: NotificationConfigNode[]
  /** False: it has no switch for all. */
  editable?: boolean
}

export interface NotificationConfigTab {
  name: string
  label: string
  items: NotificationConfigNode[]
}

/** All settings in a node. Only settings have values. */
export function configsOf(node: NotificationConfigNode): NotificationConfigNode[] {
  return node.type === 'config' ? [node] : (node.items ?? []).flatMap(configsOf)
}

/** Converts the portal's values, which may be numbers, to booleans. A tab may come without its empty list. */
export function readTabs(sent: NotificationConfigTab[]): NotificationConfigTab[] {
  const tabs = toArray(sent, { items: [] })
  for (const config of tabs.flatMap(({ items }) => items.flatMap(configsOf))) {
    for (const channel of channels) {
      const value = config[channel] ?? null
      config[channel] = value === null ? null : coerceTo(false, value)
    }
  }
  return tabs
}

/** True if no setting in the node is off; null if none has the channel. */
export function channelValue(node: NotificationConfigNode, channel: Channel): boolean | null {
  const values = configsOf(node).map((config) => config[channel] ?? null)
  return values.every((value) => value === null) ? null : !values.includes(false)
}

/** Whether no setting is off in any channel. */
export function isAllOn(node: NotificationConfigNode): boolean {
  return channels.every((channel) => channelValue(node, channel) !== false)
}

/** The portal's name of a switch, as "comment.push". */
export const switchKey = ({ name }: NotificationConfigNode, channel: Channel) =>
  `${name}.${channel}`
