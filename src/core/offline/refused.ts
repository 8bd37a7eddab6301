import { shallowReactive } from 'vue'
import { escapeHtml, plainText } from '@/core/html/text'
import { appModules } from '@/core/modules/registry'
import { portalReason } from '@/core/portal/api-error'
import { isNotFound, isHttpError } from '@/core/portal/http'
import { Refusal } from '@/core/portal/refusal'
import { currentPage } from '@/core/router/current'
import { localTable } from '@/core/store/local-table'
import { t } from '@/core/texts'
import { pushModal } from '@/core/windows/stack'
import type { StoredRequest } from './network'

interface Refused {
  request: StoredRequest
  error: unknown
}

/** What the user hasn't read yet, by account, as HTML: the app may end while the notice is open. */
const unread = localTable<string[]>('refusals')

/** The text of the open notice. */
let notice: { html: string } | undefined

/** Shows that the portal has refused a queued write. Further refusals join the open notice. */
export function showRefusal(refused: Refused): void {
  const { owner } = refused.request
  unread.put(owner, [...new Set([...(unread.get(owner) ?? []), lineOf(refused)])])
  showRefusals(owner)
}

/** Shows the refusals that an account's user hasn't read yet, also those from before a restart. */
export function showRefusals(owner: string): void {
  const lines = unread.get(owner)
  if (!lines) return
  const html = lines.join('<br>')
  if (notice) return void (notice.html = html)
  notice = shallowReactive({ html })
  const beforeClosed = (answer: unknown) => {
    notice = undefined
    // An object says that a link or push notification has closed it, not the user.
    if (typeof answer !== 'object') unread.remove(owner)
  }
  pushModal('notice', {
    props: {
      open: true,
      title: t('services.sendQuery.refused'),
      ok: { title: 'Ok' },
      disableBackdropClose: true,
    },
    listeners: { beforeClosed, closed: () => {} },
    content: notice,
  })
}

function lineOf({ request, error }: Refused): string {
  return escapeHtml([nameOfWrite(request), reasonOf(error)].filter(Boolean).join(': '))
}

export function nameOfWrite(request: StoredRequest): string {
  const words = wordsOf(request.query)
  return words ? `«${words}»` : moduleTitle(request)
}

function reasonOf(error: unknown): string {
  if (error instanceof Refusal) return error.message
  const reason = isHttpError(error) ? portalReason(error.response) : ''
  return reason || (isNotFound(error) ? t('services.catchServerErrors.gone') : '')
}

/** The first words that the user typed, to name the write by. */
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

/** The title of its module in the menu. */
function moduleTitle(request: StoredRequest): string {
  const key = moduleOf(request)?.menu?.i18n
  return key ? t(key) : ''
}

function moduleOf({ action }: StoredRequest) {
  const store = action.split('/')[0]!
  return appModules().find(({ stores }) => stores && store in stores)
}

/** Whether the open page shows by itself what the write is about. */
export const isInModule = (request: StoredRequest): boolean =>
  moduleOf(request)?.name === currentPage().meta.module
