import type { StoreDefinition } from 'pinia'
import type { Component } from 'vue'
import type { RouteRecordRaw } from 'vue-router'
import type { InterceptorRule } from '@/core/links/rules'
import type { ModuleSharedComponents } from './shared-components'

/** An entry of the side menu and of the footer's panel. */
export interface MenuItem {
  /** Position in the menu, unless the portal sends another. */
  order: number
  icon: string
  /** Key of the title. The menu may open before a module's other texts have loaded. */
  i18n: `${string}.module.title` | `menu.${string}`
  /** The module's address, or the portal page that the entry opens. */
  url: string
  /** Replaces opening `url`. */
  action?: (context: { url: string }) => void
  /** Routes on which the entry is marked as current; by default all of the module. */
  activeRoutes?: string[]
}

/** Handles a tap on a push notification with this event; see `core/push/actions.ts` for the usual actions. */
export interface InApiHandler {
  event: string
  /** Data that the portal sends besides an `id`, for a test. */
  example?: Record<string, unknown>
  action: (data: Record<string, unknown>, event: string) => unknown
}

/** The descriptor of a module, by which the core knows it. Stores and pages are imported on demand. */
export interface AppModule {
  /** The module's key in routes, in the menu and on the portal. */
  name: string
  /** Whether the module is open until the portal has answered. */
  access: boolean
  /** The stores whose actions may be queued, by id. */
  stores?: Record<string, () => Promise<StoreDefinition>>
  routes?: RouteRecordRaw[]
  menu?: MenuItem
  /** Maps addresses of the portal to pages of this module. */
  interceptor?: InterceptorRule[]
  /** Pages of items by the portal's types, for `itemPage`: `{ lesson: '/lesson/:id' }`. */
  itemPages?: Record<string, string>
  /** Handlers for taps on push notifications. */
  inapi?: InApiHandler[]
  /** Components that other modules may use: `{ 'comments-window': () => import('./X.vue') }`. */
  sharedComponents?: ModuleSharedComponents
  /** Widgets and small tiles for the home page, by the portal's names. */
  homeWidgets?: Record<string, () => Promise<Component>>
  homeTiles?: Record<string, () => Promise<Component>>
  /** A banner above the widgets. It decides itself whether it shows. */
  homeBanner?: () => Promise<Component>
  /** Gets the answer for the home page, which holds data of some modules, and the time of the request. */
  onHomeData?: (answer: Record<string, unknown>, requestedAt: number) => unknown
  /** The user refreshes the home page: reload the module's data there. */
  onHomeRefresh?: () => unknown
  /** A component that the app root shows during the whole session. */
  rootWindow?: () => Promise<Component>
  /** Runs once after a start and after each sign-in, also without a network. */
  onFirstBoot?: () => unknown
  /** The same, once there is a network. */
  onFirstBootOnline?: () => unknown
  /**
   * Resumes uploads after a restart: the prefix of a draft's name and a function that gets the names of all
   * such drafts with files on the phone.
   */
  resumes?: Record<string, () => Promise<(drafts: string[]) => unknown>>
  /** The session has ended: close streams, delete data on the device. */
  onSessionEnd?: () => unknown
}

export function defineAppModule(module: AppModule): AppModule {
  return module
}
