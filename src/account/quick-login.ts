import { build, type TestPortal } from '@/core/build'
import { escapeHtml } from '@/core/html/text'
import { showActionSheet } from '@/ui/windows/show-action-sheet'

/** Portals and people to choose in place of typing; development builds only, so always in Russian. */
export function choosePortal(typed: string, take: (host: string) => void): void {
  offer(
    'Платформы',
    typed && { title: 'Сбросить платформу', take: () => take('') },
    build.testPortals.map(({ title, platform }) => ({ title, take: () => take(platform) })),
  )
}

type Account = Pick<TestPortal['users'][number], 'email' | 'password'>

export function chooseAccount(host: string, typed: string, take: (account: Account) => void): void {
  const portal = build.testPortals.find(({ platform }) => platform === host) ?? build.testPortals[0]
  offer(
    'Пользователи',
    typed && { title: 'Сбросить юзера', take: () => take({ email: '', password: '' }) },
    (portal?.users ?? []).map((user) => ({ title: user.name, take: () => take(user) })),
  )
}

interface Choice {
  title: string
  take: () => void
}

function offer(title: string, reset: Choice | '', choices: Choice[]): void {
  const action = ({ title, take }: Choice) => ({
    title: escapeHtml(title),
    onClick(close: () => void) {
      take()
      close()
    },
  })
  showActionSheet({
    title,
    actions: [
      ...(reset ? [{ ...action(reset), theme: 'danger-dim' as const, icon: 'delete' }] : []),
      ...choices.map(action),
    ],
  })
}
