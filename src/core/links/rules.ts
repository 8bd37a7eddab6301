import type { LocationQueryRaw, RouteParamsRaw } from 'vue-router'

/**
 * Which page of the app stands for an address of the portal. `regex` is tested against the path;
 * the page is a path with $1, $2 … or a named route whose values may be taken from the address:
 * "regex.$1" a group of `regex`, "query.name" a parameter, anything else as it stands.
 */
export interface InterceptorRule {
  title: string
  example: string
  regex: RegExp | string
  path?: string
  /** With `path`: the address keeps its own query. */
  saveQuery?: boolean
  route?: {
    name: string
    params?: RouteParamsRaw
    query?: LocationQueryRaw
    /** Without one of these there is no page, and the portal's own is opened. */
    requiredParams?: RouteParamsRaw
  }
  /** Parameter to condition: "*" it is there, null it is absent or empty, else its value. */
  useOnlyIfSearchParamsContains?: Record<string, string | number | null>
}
