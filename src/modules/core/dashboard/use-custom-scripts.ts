import { onBeforeUnmount, onMounted, watch } from 'vue'
import { build } from '@/core/build'
import { onAppState } from '@/core/phone/app'
import { usePlatformStore } from '@/core/portal/platform'

const tag = 'data-custom-script'
const staleAfter = 600_000

const dispatch = (name: string) => window.dispatchEvent(new Event(`customScripts:${name}`))

/** Over plain http a script could be replaced on its way. The mock portal on this machine is safe. */
function isSecure(address: string): boolean {
  const { protocol, hostname } = new URL(address, 'https://localhost')
  return protocol !== 'http:' || hostname === 'localhost'
}

/** Whether a script may run: files on the portal, others only with the build's setting. */
function mayRun({ src }: HTMLScriptElement, portal: string): boolean {
  return build.anyPortalScripts || (src !== '' && new URL(src).origin === new URL(portal).origin)
}

/** Creates new elements, as parsed scripts don't run. */
function elementsOf(html: string, portal: string, page: string): HTMLElement[] {
  const text = new DOMParser().parseFromString(html, 'text/html')
  /** Relative addresses are resolved on the portal. */
  const address = (from: Element, name: 'src' | 'href') =>
    from.getAttribute(name)?.replace(/^(?!\/\/|[\w+.-]+:)\/?/, `${portal}/`)
  const copy = <Name extends 'script' | 'link' | 'style'>(name: Name, from: Element) => {
    const element = document.createElement(name)
    element.setAttribute(tag, page)
    element.textContent = from.textContent
    return element
  }
  const elements = [
    ...Array.from(text.querySelectorAll('script'), (from) => {
      const script = copy('script', from)
      const src = address(from, 'src')
      if (src) Object.assign(script, { src, async: true })
      return script
    }).filter((script) => mayRun(script, portal)),
    ...Array.from(text.querySelectorAll('link[rel=stylesheet][href]'), (from) => {
      const href = address(from, 'href')
      return Object.assign(copy('link', from), { href, rel: 'stylesheet', type: 'text/css' })
    }),
    ...Array.from(text.querySelectorAll('style'), (from) => copy('style', from)),
  ]
  return elements.filter((element) =>
    isSecure(element.getAttribute('src') ?? element.getAttribute('href') ?? portal),
  )
}

/**
 * Adds the portal's scripts and styles to a page until it is left. They are part of the settings that the portal
 * sends to signed-in users.
 */
export function useCustomScripts(page: string, root: () => HTMLElement | null | undefined): void {
  const platform = usePlatformStore()
  let waiting: ReturnType<typeof setTimeout> | undefined
  let hiddenSince: number | undefined

  function insert() {
    const html = platform.customScripts
    if (!html || !isSecure(platform.baseUrl)) return
    waiting = setTimeout(() => {
      root()?.append(...elementsOf(html, platform.baseUrl, page))
      dispatch('inserted')
    }, 100)
  }
  function remove() {
    clearTimeout(waiting)
    for (const element of document.querySelectorAll(`[${tag}="${page}"]`)) element.remove()
    dispatch('deleted')
  }
  function renew() {
    remove()
    insert()
  }

  onMounted(insert)
  watch(() => platform.customScripts, renew)
  const stop = onAppState((isActive) => {
    dispatch(isActive ? 'resumed' : 'paused')
    if (!isActive) {
      hiddenSince = Date.now()
      return
    }
    if (hiddenSince === undefined || Date.now() - hiddenSince > staleAfter) renew()
    hiddenSince = undefined
  })
  onBeforeUnmount(() => {
    stop()
    remove()
  })
}
