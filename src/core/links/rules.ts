import type { LocationQueryRaw, RouteLocationRaw, RouteParamsRaw } from 'vue-router'

/**
 * Which page of the app stands for an address of the portal. `regex` is tested against the path;
 * the page is a path with $1, $2 … or a named route whose values may be taken from the address:
 * "regex.$1" a group of `regex`, "query.name" a parameter, anything else as it stands.
 */
export interface InterceptorRule {
  title: string
  /** A path that the rule is for; a test follows it to its page. */
  example: string
  regex: RegExp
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

/** A path as the rules know it: without the slash at its end. */
function match({ regex }: InterceptorRule, { pathname }: URL): RegExpMatchArray | null {
  return pathname.replace(/\/$/, '').match(regex)
}

function isMet(value: string | null, condition: string | number | null): boolean {
  if (condition === '*') return value !== null
  return condition === null ? !value : value === String(condition)
}

/** The first rule that is for this address; their order is that of the modules. */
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

/** The page that the rule names for this address; none when a required value is missing. */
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
