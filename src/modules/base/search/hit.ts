import { linksInterceptor } from '@/core/links/interceptor'
import { openPortalLink } from '@/core/links/portal-link'
import { scrollToTop } from '@/core/router/scroll'
import { useSearchStore, type SearchHit } from './store'

type Hit = Pick<SearchHit, 'categoryName' | 'webUrl' | 'mobilePath'>

/** The portal tells of modules by their names alone. */
const isOf = ({ categoryName }: Hit, ...names: string[]) => names.includes(categoryName)

export const isTag = (hit: Hit) => isOf(hit, 'Теги', 'Tags')

/** The tag stands only in the address of the portal's own search. */
export function tagOf({ webUrl }: Hit): string | undefined {
  const query = webUrl.replace(/^[^?]*\??/, '').replace(/#.*$/, '')
  return new URLSearchParams(query).get('tags[]') || undefined
}

export function openHit(hit: Hit): void {
  if (isTag(hit)) {
    const name = tagOf(hit)
    if (!name) return
    scrollToTop(0)
    useSearchStore().selectTag({ id: name, name })
  } else if (isOf(hit, 'Библиотека', 'Library') && hit.mobilePath?.includes('/library/file/')) {
    openPortalLink(hit.webUrl, true)
  } else {
    linksInterceptor(hit.webUrl)
  }
}
