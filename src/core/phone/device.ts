import { defineStore } from 'pinia'
import type { DeviceInfo } from './app'

export const useDeviceStore = defineStore('device', {
  scope: 'device',
  state: () => ({ device: {} as Partial<DeviceInfo>, operatingSystem: '' }),
  actions: {
    setDevice(device: DeviceInfo) {
      this.device = device
      this.operatingSystem = device.operatingSystem
    },
  },
})
