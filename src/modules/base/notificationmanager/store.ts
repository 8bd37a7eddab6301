import { defineStore } from 'pinia'
import { portalHttpClient } from '@/core/portal/http'
import {
  channels,
  channelValue,
  configsOf,
  isAllOn,
  readTabs,
  switchKey,
  type Channel,
  type NotificationConfigNode,
  type NotificationConfigTab,
} from './config'

interface ConfigAnswer {
  model?: { tabs?: NotificationConfigTab[] }
}

const path = '/api/v1/notification_manager/configs'

export const useNotificationManagerStore = defineStore('notificationmanager', {
  state: () => ({
    /** Undefined until loaded. */
    tabs: undefined as NotificationConfigTab[] | undefined,
    activeTabName: '',
    /** Unsaved changes. */
    changedValues: {} as Record<string, boolean>,
    /** What the portal has instead of them. */
    savedValues: {} as Record<string, boolean>,
  }),
  getters: {
    activeTab: ({ tabs, activeTabName }) =>
      tabs?.find(({ name }) => name === activeTabName) ?? tabs?.[0],
    hasChanges: ({ changedValues }) => Object.keys(changedValues).length > 0,
    /** False once all is switched back. */
    isDifferent: ({ changedValues, savedValues }) =>
      Object.keys(changedValues).some((key) => changedValues[key] !== savedValues[key]),
  },
  actions: {
    /** Discards unsaved changes. */
    async getConfig() {
      this.$reset()
      const { data } = await portalHttpClient.get<ConfigAnswer>(path)
      if (!data.model?.tabs?.length) return
      this.tabs = readTabs(data.model.tabs)
      // If two answers arrive, the second must not overwrite changes made after the first.
      for (const [key, isOn] of Object.entries(this.changedValues)) this.set(key, isOn)
    },
    async postConfig() {
      const sent = { ...this.changedValues }
      const { data } = await portalHttpClient.post<ConfigAnswer>(
        path,
        { configs: sent },
        { ifUnanswered: 'again' },
      )
      // Keeps changes made while saving.
      const later = Object.entries(this.changedValues).filter(([key, isOn]) => sent[key] !== isOn)
      if (data.model?.tabs) this.tabs = readTabs(data.model.tabs)
      this.changedValues = {}
      this.savedValues = {}
      for (const [key, isOn] of later) this.set(key, isOn)
    },

    /** The same setting may be in several blocks. */
    set(key: string, isOn: boolean) {
      for (const config of (this.tabs ?? []).flatMap(({ items }) => items.flatMap(configsOf))) {
        const channel = channels.find((one) => switchKey(config, one) === key)
        if (!channel || typeof config[channel] !== 'boolean') continue
        this.savedValues[key] ??= config[channel]
        config[channel] = isOn
      }
      this.changedValues[key] = isOn
    },
    toggleChannel(node: NotificationConfigNode, channel: Channel) {
      const isOn = !channelValue(node, channel)
      for (const config of configsOf(node)) {
        if (typeof config[channel] === 'boolean') this.set(switchKey(config, channel), isOn)
      }
    },
    toggleAll(node: NotificationConfigNode) {
      const isOn = !isAllOn(node)
      for (const channel of channels) {
        const value = channelValue(node, channel)
        if (value !== null && value !== isOn) this.toggleChannel(node, channel)
      }
    },
  },
})
