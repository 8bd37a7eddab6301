import { defineStore } from 'pinia'
import { reportFault } from '@/core/failure'
import { areRequestsHeld, afterFirstRender } from '@/core/first-render'
import type { AppModule } from '@/core/modules/module'
import { useModulesStore } from '@/core/modules/modules'
import { appModules, notifyModules } from '@/core/modules/registry'
import { useNetworkStore } from '@/core/offline/network'
import { isRetryable } from '@/core/offline/offline-error'
import { canReceivePushes } from '@/core/phone/push'
import { usePlatformStore } from '@/core/portal/platform'
import { requestPushPermission } from '@/core/push/permission'
import { useOnboardingStore } from './onboarding'
import { useUsersStore } from './users'

type Load = () => unknown

/** Which loads of the session haven't started yet. */
export const useFirstbootStore = defineStore('firstboot', {
  scope: 'session',
  state: () => ({
    local: true,
    server: true,
    push: true,
    /** Loads without an answer. */
    missed: [] as Load[],
  }),
})

/** Runs loads in the background: pages follow the stores. */
function start(...loads: Load[]): void {
  for (const load of loads) void loadUntilAnswered(load)
}

/** Runs a load. Without an answer it is repeated by the next page, or when the network or the portal is back. */
export async function loadUntilAnswered(load: Load): Promise<void> {
  try {
    await load()
  } catch (error) {
    reportFault(error)
    const { missed } = useFirstbootStore()
    if (isRetryable(error) && !missed.includes(load)) missed.push(load)
  }
}

async function resumeFiles(resumes: AppModule['resumes'] = {}): Promise<void> {
  const all = Object.entries(resumes).map(async ([prefix, load]) => {
    const { draftsWithFiles } = await import('@/core/drafts/files')
    const drafts = await draftsWithFiles(prefix)
    if (drafts.length > 0) (await load())(drafts)
  })
  await Promise.all(all)
}

/**
 * Loads what a session needs once, at the first page after a start or sign-in. Requests wait for the first
 * page that is opened with a network.
 */
export function startFirstBootLoads(): void {
  if (areRequestsHeld()) {
    void afterFirstRender().then(startFirstBootLoads)
    return
  }
  const firstboot = useFirstbootStore()
  const isOnline = useNetworkStore().status
  const users = useUsersStore()

  const { me } = users
  const isKnown = me.id !== undefined && me.id !== null

  if (firstboot.local) {
    firstboot.local = false
    if (isKnown) users.setUser(me)
    void afterFirstRender().then(() => notifyModules('onFirstBoot'))
  }

  if (isOnline) start(...firstboot.missed.splice(0))

  if (firstboot.server && isOnline) {
    firstboot.server = false
    const platform = usePlatformStore()
    start(
      () => users.getPasswordVerification(),
      () => useOnboardingStore().getPresentations(),
      () => platform.updateCorpTheme(),
      () => platform.updateCustomScripts(),
      () => useModulesStore().getModules(),
    )
    if (isKnown) start(() => users.getUserDataById(me.id!))
    void afterFirstRender().then(() => {
      for (const { onFirstBootOnline, resumes } of appModules())
        start(
          () => onFirstBootOnline?.(),
          () => resumeFiles(resumes),
        )
    })
  }

  if (firstboot.push && isOnline && canReceivePushes()) {
    firstboot.push = false
    start(() => requestPushPermission())
  }
}
