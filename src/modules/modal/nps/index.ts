import { draftNow } from '@/core/drafts/drafts'
import { openPortalLink } from '@/core/links/portal-link'
import { fillAddress } from '@/core/modules/item-pages'
import { defineAppModule, type InApiHandler } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'

/** Opens the page of the rated item, then the survey over it. */
const opensWithSurvey =
  (address: string): InApiHandler['action'] =>
  (data, event) => {
    if (!data.npsUrl || !fillAddress(address, data)) return
    opensPage(address)(data, event)
    void import('./invite').then(({ askForRatings }) => askForRatings(String(data.npsUrl)))
  }

const example = { npsUrl: 'https://school.bereg.example/nps/7', questId: 5, stageId: 8, taskId: 5 }

export default defineAppModule({
  name: 'nps',
  access: false,
  stores: { nps: () => import('./store').then((module) => module.useNpsStore) },
  inapi: [
    {
      event: 'nps/openEvent',
      example,
      action: ({ npsUrl }) => npsUrl && openPortalLink(String(npsUrl)),
    },
    { event: 'nps/openQuest', example, action: opensWithSurvey('/quest/student/:questId') },
    {
      event: 'nps/openQuestStage',
      example,
      action: opensWithSurvey('/quest/student/:questId/stage/:stageId'),
    },
    { event: 'nps/openTask', example, action: opensWithSurvey('/task/:taskId') },
  ],
  // Reopens an unfinished survey after a restart, as nothing else leads back to it.
  async onFirstBootOnline() {
    if (draftNow('nps-open')) await (await import('./invite')).restoreSurvey()
  },
  sharedComponents: { 'nps-window': () => import('./components/ModalNps.vue') },
})
