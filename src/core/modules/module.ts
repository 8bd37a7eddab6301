import type { StoreDefinition } from 'pinia'
import type { Component } from 'vue'
import type { RouteRecordRaw } from 'vue-router'
import type { InterceptorRule } from '@/core/links/rules'
import type { ModuleSharedComponents } from './shared-components'

/** An entry of the side menu and of the footer's panel. */
export interface MenuItem {
  /** Place in the menu, unless the portal gives another. */
  order: number
  icon: string
  /** Text key of the title. */
  i18n: string
  /** The module's address, or the portal page that the entry opens. */
  url: string
  /** What choosing the entry does; by default it opens `url`. */
  action?: (context: { url: string }) => void
  /** Route names on which the entry is shown as the current one; by default all of the module. */
  activeRoutes?: string[]
}

/** What the tap on a push notification of this event does; `core/push/actions` has the usual ways. */
export interface InApiHandler {
  event: string
  /** What the portal sends along beside an `id`; a test taps it. */
  example?: Record<string, unknown>
  action: (data: Record<string, unknown>, event: string) => unknown
}

/**
 * What a module gives to the app, and nothing heavy: stores and pages are loaded when they are
 * first used. The core knows modules only by this.
 */
export interface AppModule {
  /** The key by which routes, menu and portal name the module. */
  name: string
  /** Whether the module is open before the portal has told. */
  access: boolean
  /** Its stores by id, for writes that wait in the queue. */
  stores?: Record<string, () => Promise<StoreDefinition>>
  routes?: RouteRecordRaw[]
  menu?: MenuItem
  /** Portal addresses that are pages of this module. */
  interceptor?: InterceptorRule[]
  /**
   * Pages of its items by the portal's types: `{ lesson: '/lesson/:id' }`. Pushes, links between
   * materials, home and search find them by `itemPage`.
   */
  itemPages?: Record<string, string>
  /** Taps on push notifications. */
  inapi?: InApiHandler[]
  /** Windows and parts for other modules: `{ 'comments-window': () => import('./X.vue') }`. */
  sharedComponents?: ModuleSharedComponents
  /** What the module shows on the home page, by the portal's names: blocks and small tiles. */
  homeWidgets?: Record<string, () => Promise<Component>>
  homeTiles?: Record<string, () => Promise<Component>>
  /** An invitation above them, which comes and goes by itself. */
  homeBanner?: () => Promise<Component>
  /**
   * The home page's answer has come; it carries a few modules' own data, as they were when the app
   * asked for it.
   */
  onHomeData?: (answer: Record<string, unknown>, requestedAt: number) => unknown
  /** The home page is pulled down: what it shows of the module is loaded anew. */
  onHomeRefresh?: () => unknown
  /** A component that the app root keeps for a signed-in person: a messenger, a greeting. */
  rootWindow?: () => Promise<Component>
  /** Once a start and again after each sign-in: what can be read without a network … */
  onFirstBoot?: () => unknown
  /** … and what needs one. */
  onFirstBootOnline?: () => unknown
  /**
   * What goes on with the app when a restart has cut it off, by the beginnings of its drafts: it gets the
   * names of those that still have files on the phone.
   */
  resumes?: Record<string, () => Promise<(drafts: string[]) => unknown>>
  /** The session is over: close streams, delete what lies on the device. */
  onSessionEnd?: () => unknown
}

export function defineAppModule(module: AppModule): AppModule {
  return module
}
