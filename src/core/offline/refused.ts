import { shallowReactive } from 'vue'
import { escapeHtml, plainText } from '@/core/html/text'
import { appModules } from '@/core/modules/registry'
import { portalReason } from '@/core/portal/api-error'
import { isNotFound, isHttpError } from '@/core/portal/http'
import { Refusal } from '@/core/portal/refusal'
import { t } from '@/core/texts'
import { pushModal } from '@/core/windows/stack'
import type { StoredRequest } from './network'

interface Refused {
  request: StoredRequest
  error: unknown
}

/** What stands in the open notice. */
let told: { html: string } | undefined

/**
 * Nobody waits for this write any more: without a word it would be lost. Whoever comes back from a place
 * without a network isn't met by a window for each: what is refused while one is open joins it.
 */
export function showRefusal(refused: Refused): void {
  const line = lineOf(refused)
  if (told) {
    if (!told.html.split('<br>').includes(line)) told.html += `<br>${line}`
    return
  }
  told = shallowReactive({ html: line })
  pushModal('notice', {
    props: { open: true, title: t('services.sendQuery.refused'), ok: { title: 'Ok' } },
    listeners: { beforeClosed: () => (told = undefined), closed: () => {} },
    content: told,
  })
}

function lineOf({ request, error }: Refused): string {
  const words = wordsOf(request.query)
  const what = words ? `«${words}»` : placeOf(request)
  return escapeHtml([what, reasonOf(error)].filter(Boolean).join(': '))
}

function reasonOf(error: unknown): string {
  if (error instanceof Refusal) return error.message
  const reason = isHttpError(error) ? portalReason(error.response) : ''
  return reason || (isNotFound(error) ? t('services.catchServerErrors.gone') : '')
}

/** What somebody typed, so that they know it again. */
export function wordsOf(query: unknown): string {
  if (typeof query !== 'object' || query === null) return ''
  for (const [name, value] of Object.entries(query)) {
    const words =
      typeof value === 'object' || !/^(text|message|comment|content|answer|title)$/i.test(name)
        ? wordsOf(value)
        : plainText(String(value)).trim()
    if (words) return words.length > 80 ? `${words.slice(0, 79)}…` : words
  }
  return ''
}

/** The menu's title of the module that it belongs to. */
function placeOf({ action }: StoredRequest): string {
  const store = action.split('/')[0]!
  const key = appModules().find(({ stores }) => stores && store in stores)?.menu?.i18n
  return key ? t(key) : ''
}
