import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { toArray, recordIn, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import {
  emptyList,
  hasMoreAfter,
  markStale,
  putPage,
  type Page,
  type SentPage,
} from '@/patterns/lists/paged'
import { currentContext } from '@/patterns/materials/material'
import { usePlanNavigationStore } from '@/patterns/materials/plan-navigation'
import {
  chooseEvent,
  type AvailableEvent,
  type ChosenEvent,
  type EventChoice,
  type EventSlot,
} from './event-choice'
import { mentorQuests, type MentorQuest } from './mentor'
import {
  putStage,
  stageSteps,
  studentQuests,
  studentStages,
  type StudentQuest,
  type StudentStage,
} from './student'

const categoryIds = ['student', 'mentor'] as const

/** The lists of quests and the student's view of them. */
export const useQuestStore = defineStore('quest', {
  state: () => ({
    categories: categoryIds.map((id) => ({
      id,
      /** Empty: the app's own title. */
      title: '',
      /** The user has quests of this category. */
      isAppointed: false,
      list: emptyList<Id>(),
    })),
    /** The id of the last opened category. */
    activeCategory: '',
  }),
  actions: {
    async getQuestsTabs() {
      const { data } = await portalHttpClient.get<{ items: { key: string; title: string }[] }>(
        '/api/v1/quest_tabs',
      )
      for (const { key, title } of toArray(data.items)) {
        const category = this.categories.find(({ id }) => id === key)
        if (category) Object.assign(category, { title, isAppointed: true })
      }
    },

    async getStudentQuests(page: number): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<SentPage<StudentQuest>>('/api/v1/quest', {
        params: { page },
      })
      return putPage(studentQuests.put, data)
    },

    async getMentorQuests(page: number): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<SentPage<MentorQuest>>('/api/v1/quest/mentor', {
        params: { page },
      })
      return putPage(mentorQuests.put, data)
    },

    async getStudentQuestById(id: Id): Promise<StudentQuest> {
      const { data } = await portalHttpClient.get<{
        quest: StudentQuest
        isQuizAvailable?: boolean
        quiz?: StudentQuest['quiz']
        withSurvey?: boolean
      }>(portalPath`/api/v1/quest/${id}`)
      const { isQuizAvailable = false, quiz = null, withSurvey = false } = data
      const quest = withId(data.quest, id)
      // Its completion may have unlocked other quests.
      if (quest.status?.status !== studentQuests.get(quest.id)?.status.status) {
        markStale(this.categories[0]!.list)
      }
      studentQuests.put({
        ...quest,
        childrens: toArray(quest.childrens, { status: {} }),
        isQuizAvailable,
        quiz,
        withSurvey,
        isFullRecord: true,
      })
      return quest
    },

    /** For the stage that the user is working on, updates the links between its materials. */
    async getStudentQuestStageById({ questId, stageId }: StageAddress): Promise<StudentStage> {
      const { data } = await portalHttpClient.get<{ stage: StudentStage }>(
        portalPath`/api/v1/quest/${questId}/stage/${stageId}`,
      )
      const stage = putStage(withId(data.stage, stageId), questId)
      // Its completion may have unlocked the next stage.
      const known = studentQuests.get(questId)?.childrens.find(({ id }) => sameId(id, stage.id))
      if (known && known.status.status !== stage.status.status) {
        void this.getStudentQuestById(questId).catch(() => {})
      }
      if (stage.childrens.length > 0 && isCurrentStage(stageId, stage.id)) {
        usePlanNavigationStore().setPlanNavigation(stageSteps(stage))
      }
      return stage
    },

    async getAvailableEventsList({ page, ...slot }: EventSlot & { page: number }) {
      const { data } = await portalHttpClient.get<SentPage<AvailableEvent> & { timezone?: string }>(
        eventsPath(slot),
        { params: { page } },
      )
      const { items, pagination, timezone } = data
      return { items: toArray(items), hasMore: hasMoreAfter(pagination), timezone: timezone ?? '' }
    },

    async subscribeOnEvent({ subscribeEventId, timezone, ...slot }: EventChoice) {
      const find = async () => {
        const { childrens } = await this.getStudentQuestStageById(slot)
        const material = childrens.find(({ id }) => sameId(id, slot.eventId))
        return sameId(material?.data.id, subscribeEventId) ? {} : undefined
      }
      const { data } = await portalHttpClient.post<{ event?: ChosenEvent }>(
        eventsPath(slot),
        toFormData({ eventId: subscribeEventId }),
        { ifUnanswered: checkSaved(find, { isStep: true }) },
      )
      // After a restart the stage isn't loaded: there is nothing to update.
      const stage = studentStages.get(slot.stageId)
      const event = recordIn(data.event)
      if (stage && event)
        studentStages.put(chooseEvent(stage, slot.eventId, { ...event, timezone }))
      else if (stage) await this.getStudentQuestStageById(slot).catch(() => {})
    },
  },
})

interface StageAddress {
  questId: Id
  stageId: Id
}

/**
 * The open page or the links between materials belong to the stage. `ids`: the requested one and the
 * stage's own, which may differ.
 */
function isCurrentStage(...ids: Id[]): boolean {
  const steps = usePlanNavigationStore().navigation
  const current = [currentContext().stageId, ...steps.map(({ stageId }) => stageId)]
  return ids.some((id) => current.some((stageId) => sameId(stageId, id)))
}

const eventsPath = ({ questId, stageId, eventId }: EventSlot) =>
  portalPath`/api/v1/quest/${questId}/stage/${stageId}/event/${eventId}`
