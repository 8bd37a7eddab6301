import type { ObjectDirective } from 'vue'
import type { RouteLocationRaw } from 'vue-router'
import { currentPage, currentRouter, openAddress } from '@/core/router/current'
import { closeWindows } from '@/core/windows/close'
import { openPortalLink } from './portal-link'

export interface UniversalLink {
  /** A route object is a page of the app, a string always a page of the portal. */
  href?: RouteLocationRaw
  replace?: boolean
  isTargetBlank?: boolean
}

const links = new WeakMap<Element, UniversalLink>()

function update(element: HTMLElement, link: UniversalLink): void {
  links.set(element, link)
  const { href, isTargetBlank } = link
  if (!href) return
  const prefix = element instanceof HTMLAnchorElement ? '' : 'data-'
  const address = typeof href === 'string' ? href : currentRouter().resolve(href).href
  element.setAttribute(`${prefix}href`, address)
  if (isTargetBlank) element.setAttribute(`${prefix}target`, '_blank')
}

function openLink(event: Event): void {
  const link = links.get(event.currentTarget as Element)
  if (!link?.href) return
  event.preventDefault()
  const { href, replace } = link
  if (typeof href === 'string') openPortalLink(href)
  else if (currentRouter().resolve(href).fullPath !== currentPage().fullPath) {
    closeWindows()
    openAddress(href, { replace: replace ?? href.replace })
  }
}

/** `v-universal-link="{ href }"` makes any element a link. */
export const vUniversalLink: ObjectDirective<HTMLElement, UniversalLink> = {
  mounted(element, { value }) {
    element.setAttribute('js-universal-link', '')
    element.addEventListener('click', openLink)
    update(element, value)
  },
  updated: (element, { value }) => update(element, value),
  beforeUnmount: (element) => element.removeEventListener('click', openLink),
}
