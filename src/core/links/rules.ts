import type { LocationQueryRaw, RouteLocationRaw, RouteParamsRaw } from 'vue-router'

/**
 * Maps an address of the portal to a page of the app. `regex` is tested against the path. The page is a `path`
 * with $1, $2 … or a named `route`, whose values may come from the address: "regex.$1" is a group of `regex`,
 * "query.name" a parameter, anything else is taken literally.
 */
export interface InterceptorRule {
  title: string
  /** A path that matches; a test opens it. */
  example: string
  regex: RegExp
  path?: string
  /** With `path`: adds the address's query. */
  saveQuery?: boolean
  route?: {
    name: string
    params?: RouteParamsRaw
    query?: LocationQueryRaw
    /** If one of these is missing, the portal's own page opens. */
    requiredParams?: RouteParamsRaw
  }
  /** Conditions for query parameters: "*" is any value, null is absent or empty. */
  useOnlyIfSearchParamsContains?: Record<string, string | number | null>
}

/** Rules match paths without a slash at the end. */
function match({ regex }: InterceptorRule, { pathname }: URL): RegExpMatchArray | null {
  return pathname.replace(/\/$/, '').match(regex)
}

function isMet(value: string | null, condition: string | number | null): boolean {
  if (condition === '*') return value !== null
  return condition === null ? !value : value === String(condition)
}

/** The first rule that matches. */
export function findInterceptorRule(
  rules: readonly InterceptorRule[],
  url: URL,
): InterceptorRule | undefined {
  return rules.find(
    (rule) =>
      match(rule, url) &&
      Object.entries(rule.useOnlyIfSearchParamsContains ?? {}).every(([name, condition]) =>
        isMet(url.searchParams.get(name), condition),
      ),
  )
}

/** The rule's page for an address; undefined if a required value is missing. */
export function ruleTarget(rule: InterceptorRule, url: URL): RouteLocationRaw | undefined {
  const groups = match(rule, url) ?? []
  if (!rule.route) {
    const path = (rule.path ?? '').replace(/\$(\d+)/g, (_, group) => groups[group] ?? '')
    const query = rule.saveQuery ? url.search.slice(1) : ''
    return path + (query && (path.includes('?') ? '&' : '?') + query) + url.hash
  }

  const read = <Value>(value: Value) => {
    if (typeof value !== 'string') return value
    if (value.startsWith('query.')) return url.searchParams.get(value.slice(6))
    return value.startsWith('regex.$') ? groups[Number(value.slice(7))] : value
  }
  const readAll = <Value>(values: Record<string, Value> = {}) =>
    Object.fromEntries(Object.entries(values).map(([name, value]) => [name, read(value)]))

  const { requiredParams, params, query, ...route } = rule.route
  const required = readAll(requiredParams)
  if (Object.values(required).some((value) => !value && value !== 0)) return undefined
  return {
    ...route,
    params: { ...required, ...readAll(params) },
    ...(query && { query: readAll(query) }),
    hash: url.hash,
  }
}
