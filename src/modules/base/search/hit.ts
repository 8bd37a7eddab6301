import { linksInterceptor, tabAddress } from '@/core/links/interceptor'
import { openPortalLink } from '@/core/links/portal-link'
import { scrollToTop } from '@/core/router/scroll'
import { useSearchStore, type SearchHit } from './store'

type Hit = Pick<SearchHit, 'categoryName' | 'webUrl' | 'mobilePath'>

/** The portal sends only the translated names of modules. */
const hasCategory = ({ categoryName }: Hit, ...names: string[]) => names.includes(categoryName)

export const isTag = (hit: Hit) => hasCategory(hit, 'Теги', 'Tags')

/** Reads the tag from the address of the portal's search. */
export function tagOf({ webUrl }: Hit): string | undefined {
  const query = webUrl.replace(/^[^?]*\??/, '').replace(/#.*$/, '')
  return new URLSearchParams(query).get('tags[]') || undefined
}

const isLibraryFile = (hit: Hit) =>
  hasCategory(hit, 'Библиотека', 'Library') && Boolean(hit.mobilePath?.includes('/library/file/'))

/** Address for a new tab: the app's own page, if there is one. */
export function addressOf(hit: Hit): string {
  return isTag(hit) || isLibraryFile(hit) ? hit.webUrl : tabAddress(hit.webUrl)
}

export function openHit(hit: Hit): void {
  if (isTag(hit)) {
    const name = tagOf(hit)
    if (!name) return
    scrollToTop(0)
    useSearchStore().selectTag({ id: name, name })
  } else if (isLibraryFile(hit)) {
    openPortalLink(hit.webUrl, true)
  } else {
    linksInterceptor(hit.webUrl)
  }
}
