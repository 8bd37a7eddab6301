import { defineStore } from 'pinia'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import { useUsersStore } from '@/core/session/users'
import { appModules } from './registry'
import { serverModuleNames, trustedHiddenModules } from './server-names'

/** Whether a module may be opened, and how the menu shows it. */
export interface ModuleAccess {
  name: string
  access: boolean
  disabled?: boolean
  new?: boolean
  requiredScore?: number | null
  showInMenu?: boolean | null
  order?: number | null
}

type ServerModule = Omit<ModuleAccess, 'access'>

function defaults(): Record<string, ModuleAccess> {
  return Object.fromEntries(appModules().map(({ name, access }) => [name, { name, access }]))
}

const closed: Readonly<ModuleAccess> = { name: '', access: false, disabled: false, new: false }

/** Which modules the portal has opened for the user. The last known state holds until it has answered. */
export const useModulesStore = defineStore('modules', {
  persist: ['list', 'isKnown'],
  scope: 'session',
  state: () => ({
    list: defaults(),
    /** The portal has answered once. Until then a module that isn't open may still open. */
    isKnown: false,
    /** The first request runs. */
    isAwaited: false,
  }),
  getters: {
    getModuleByName: (state) => (name: string) =>
      (Object.hasOwn(state.list, name) && state.list[name]) || closed,
    getModulesAccessByName(): (name: string) => boolean {
      return (name) => this.getModuleByName(name).access
    },
    /** The portal has answered and the module isn't open. */
    isClosed(): (name: string) => boolean {
      return (name) => this.isKnown && !this.getModulesAccessByName(name)
    },
  },
  actions: {
    async getModules() {
      this.isAwaited = !this.isKnown
      try {
        const { data } = await portalHttpClient.get<{ items: ServerModule[] }>('/api/v1/modules')
        const form = { disabled: false, new: false, requiredScore: 0 }
        this.setModulesAccess(toArray(data.items, form))
      } finally {
        this.isAwaited = false
      }
    },

    /** A module that the portal doesn't list gets its default. */
    setModulesAccess(items: ServerModule[]) {
      const list = defaults()
      const { isTrustedAccount } = useUsersStore()
      for (const { name: serverName, ...item } of items) {
        const name = Object.hasOwn(serverModuleNames, serverName)
          ? serverModuleNames[serverName]!
          : serverName
        if (!Object.hasOwn(list, name)) continue
        if (isTrustedAccount && trustedHiddenModules.includes(name)) continue
        const { disabled, requiredScore, showInMenu, order } = item
        list[name] = {
          name,
          access: !disabled,
          disabled,
          new: item.new,
          requiredScore,
          showInMenu,
          // Some portals send it as text.
          order: order && Number(order),
        }
      }
      this.list = list
      this.isKnown = true
    },

    /** Opens or closes a module by hand, for developers. */
    setModuleAccessByName(name: string) {
      const module = this.list[name]
      if (module) module.access = !module.access
    },
  },
})
