import { coerceTo } from '@/core/portal/answer'

export const channels = ['notice', 'push', 'email'] as const
export type Channel = (typeof channels)[number]

/** True and false: on and off; null or nothing: the portal has no such channel here. */
type Channels = Partial<Record<Channel, boolean | null>>

/** What people are notified of: blocks hold settings, some of them by who is notified. */
export interface NotificationConfigNode extends Channels {
  type: 'block' | 'recipient' | 'config'
  name: string
  label: string
  items?: NotificationConfigNode[]
  /** False: it can't be switched as a whole. */
  editable?: boolean
}

export interface NotificationConfigTab {
  name: string
  label: string
  items: NotificationConfigNode[]
}

/** The settings themselves; whatever holds them has no values of its own. */
export function configsOf(node: NotificationConfigNode): NotificationConfigNode[] {
  return node.type === 'config' ? [node] : (node.items ?? []).flatMap(configsOf)
}

/** The settings as the portal sent them: on and off may come as numbers, which switch nothing. */
export function readTabs(tabs: NotificationConfigTab[]): NotificationConfigTab[] {
  for (const config of tabs.flatMap(({ items }) => items.flatMap(configsOf))) {
    for (const channel of channels) {
      const value = config[channel] ?? null
      config[channel] = value === null ? null : coerceTo(false, value)
    }
  }
  return tabs
}

/** On while nothing in it is off; null where nothing in it has the channel. */
export function channelValue(node: NotificationConfigNode, channel: Channel): boolean | null {
  const values = configsOf(node).map((config) => config[channel] ?? null)
  return values.every((value) => value === null) ? null : !values.includes(false)
}

/** Nothing in it is off, in any channel. */
export function isAllOn(node: NotificationConfigNode): boolean {
  return channels.every((channel) => channelValue(node, channel) !== false)
}

/** By what the portal knows a switch: "comment.push". */
export const switchKey = ({ name }: NotificationConfigNode, channel: Channel) =>
  `${name}.${channel}`
