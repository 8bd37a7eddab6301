import { build, type TestPortal } from '@/core/build'
import { escapeHtml } from '@/core/html/text'
import { showActionSheet } from '@/ui/windows/show-action-sheet'

/** Offers test portals and accounts. In Russian only, as release builds don't have it. */
export function choosePortal(current: string, choose: (host: string) => void): void {
  showChoices(
    'Платформы',
    current && { title: 'Сбросить платформу', choose: () => choose('') },
    build.testPortals.map(({ title, platform }) => ({ title, choose: () => choose(platform) })),
  )
}

type Account = Pick<TestPortal['users'][number], 'email' | 'password'>

export function chooseAccount(
  host: string,
  current: string,
  choose: (account: Account) => void,
): void {
  const portal = build.testPortals.find(({ platform }) => platform === host) ?? build.testPortals[0]
  showChoices(
    'Пользователи',
    current && { title: 'Сбросить юзера', choose: () => choose({ email: '', password: '' }) },
    (portal?.users ?? []).map((user) => ({ title: user.name, choose: () => choose(user) })),
  )
}

interface Choice {
  title: string
  choose: () => void
}

function showChoices(title: string, reset: Choice | '', choices: Choice[]): void {
  const action = ({ title, choose }: Choice) => ({
    title: escapeHtml(title),
    onClick(close: () => void) {
      choose()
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
