import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { checkSavedInList } from '@/core/offline/check-saved-in-list'
import { hasSameWords } from '@/core/offline/same-words'
import { toArray, recordIn, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath, type IfUnanswered } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import {
  ageOf,
  emptyList,
  hasMoreAfter,
  markRead,
  type Page,
  type Pagination,
} from '@/patterns/lists/paged'
import {
  starUsers,
  withAwards,
  type StarNomination,
  type StarReward,
  type StarUser,
  type StarWinner,
} from './star'

interface RatingAnswer {
  users: StarUser[]
  pagination: Pagination
  currentUserRating?: StarUser | null
}

interface WinnersAnswer {
  users: StarWinner[]
  pagination: Pagination
  periodList?: StarPeriod[]
  /** 'finished', 'subtotal' or anything else while there are no winners yet. */
  status?: string | null
}

/** A month of the permanent nomination. */
export interface StarPeriod {
  id: Id
  /** Unix seconds of its first day. */
  start: string | number
}

interface PersonAnswer {
  user: StarUser
  rewards?: StarReward[] | null
  /** The viewer may edit every award. */
  currentUserIdAdmin?: boolean
  isNeedShowText?: boolean
  isNeedShowMarker?: boolean
}

interface AwardAnswer {
  /** The portal has taken it. */
  result?: boolean
  user: StarUser
  rewards?: StarReward[] | null
}

/** Several parts of a page need the nominations first; they ask together. */
let asking: Promise<void> | undefined

export const useStarsStore = defineStore('stars', {
  // An award that is being written belongs to its nomination, also after a restart.
  persist: ['nomination', 'nominationList'],
  state: () => ({
    /** The type of the present nomination; null: there is none at all. */
    nomination: 'default' as string | null,
    nominationList: [] as StarNomination[],
    /** As the rating names the viewer, whose card comes first. */
    currentUserId: null as Id | null,
    rating: emptyList<Id>(),
    /** The prize places of the chosen month, once the portal has told them … */
    winners: undefined as StarWinner[] | undefined,
    /** … and everybody's. */
    results: emptyList<StarWinner>(),
    categoryStatus: null as string | null,
    periodList: [] as StarPeriod[],
    /** Null: the portal's own choice, the last month that is over. */
    selectedPeriod: null as Id | null,
    rewards: [] as StarReward[],
    /** HTML. */
    rules: '',
  }),
  getters: {
    nominationInfo: (state): Partial<StarNomination> =>
      state.nominationList.find(({ type }) => type === state.nomination) ??
      state.nominationList[0] ??
      {},
  },
  actions: {
    /** What is known belongs to the former one. */
    openNomination(type: string | null) {
      if (type === this.nomination) return
      this.nomination = type
      this.rating = emptyList()
      for (const { id } of starUsers.all()) starUsers.remove(id)
      this.forgetWinners()
    },
    selectPeriod(id: Id | null) {
      this.selectedPeriod = id
      this.results = emptyList()
    },
    forgetWinners() {
      this.winners = undefined
      this.results = emptyList()
      this.categoryStatus = null
      this.periodList = []
    },

    async getNominationList() {
      const { data } = await portalHttpClient.get<{ starNominations: StarNomination[] | null }>(
        '/api/v1/stars/nominationList',
      )
      this.nominationList = (data.starNominations ?? []).filter(({ type }) => type)
      markRead(this.nominationList)
    },
    /** One with dates may be over since the list was kept; the permanent one always runs. */
    isNominationKnown(): boolean {
      const { nomination, nominationList } = this
      const isRecent = nomination === 'default' || ageOf(nominationList) < 60 * 60_000
      return isRecent && nominationList.some(({ type }) => type === nomination)
    },
    /** The present nomination stays as long as the portal has it. */
    getNominations(): Promise<void> {
      asking ??= this.getNominationList()
        .then(() => {
          const isThere = this.nominationList.some(({ type }) => type === this.nomination)
          if (!isThere) this.openNomination(this.nominationList[0]?.type ?? null)
        })
        .finally(() => {
          asking = undefined
        })
      return asking
    },

    async getRating(page: number): Promise<Page<Id>> {
      if (!this.isNominationKnown()) await this.getNominations()
      const { nomination } = this
      if (!nomination) return { items: [], hasMore: false }
      const { data } = await portalHttpClient.get<RatingAnswer>('/api/v1/stars/rating', {
        params: { page, type: nomination },
      })
      // Records and lists of another nomination are there by now.
      if (nomination !== this.nomination) return { items: [], hasMore: false }
      const { currentUserRating: me, pagination } = data
      const users = toArray(data.users)
      starUsers.put(withAwards(me ? [me, ...users] : users))
      // Later pages may leave the viewer out.
      if (me || page === 1) this.currentUserId = me?.id ?? null
      return { items: users.map(({ id }) => id), hasMore: hasMoreAfter(pagination) }
    },

    async findPeople(term: string) {
      const { data } = await portalHttpClient.get<RatingAnswer>('/api/v1/stars/rating', {
        params: { page: 1, term, type: this.nomination },
      })
      return withAwards(data.users)
    },

    /** The prize places, for the head of the page. */
    async getWinners() {
      const answer = await this.askForWinners({ page: 1 })
      if (answer) this.winners = answer.users
      else if (!this.nomination) this.winners = []
    },
    async getResults(page: number): Promise<Page<StarWinner>> {
      const answer = await this.askForWinners({ page, show_all: true })
      return { items: answer?.users ?? [], hasMore: hasMoreAfter(answer?.pagination) }
    },
    /** Nothing when the answer is of another nomination or month than the present one. */
    async askForWinners({ page, ...which }: { page: number; show_all?: true }) {
      if (!this.isNominationKnown()) await this.getNominations()
      const { nomination: type, selectedPeriod } = this
      if (!type) return undefined
      const periodId = (type === 'default' && selectedPeriod) || undefined
      const { data } = await portalHttpClient.get<WinnersAnswer>('/api/v1/stars/winners', {
        params: { page, periodId, ...which, type },
      })
      if (type !== this.nomination || selectedPeriod !== this.selectedPeriod) return undefined
      this.periodList = data.periodList ?? []
      this.categoryStatus = data.status ?? null
      return { ...data, users: withAwards(data.users) }
    },

    /** A person with their awards, and what the viewer may still give. */
    async getUserById({ id, historyId }: { id: Id; historyId?: Id }) {
      const { nomination } = this
      const { data } = await portalHttpClient.get<PersonAnswer>(
        portalPath`/api/v1/stars/user/${id}`,
        {
          params: { type: nomination, historyId },
        },
      )
      this.take({ ...data, user: withId(data.user, id) }, nomination)
      return data
    },
    /** A late answer may belong to another nomination than the present one. */
    take({ user, rewards }: Pick<PersonAnswer, 'user' | 'rewards'>, nomination: string | null) {
      if (nomination !== this.nomination) return
      starUsers.put(withAwards([user]))
      this.rewards = toArray(rewards, { value: 0, availableQuantity: 0 })
    },

    async getRules() {
      const { data } = await portalHttpClient.get<{ rules: string }>('/api/v1/stars/rules')
      this.rules = data.rules
    },

    rewardCreate(award: { user: Id; reward: Id; text: string }) {
      const getUser = () => this.getUserById({ id: award.user })
      const ifUnanswered = checkSavedInList({
        list: async () => ({ items: (await getUser()).user.starHistories }),
        isSame: ({ text, author }) =>
          hasSameWords(text, award.text) && sameId(author.id, useAuthStore().userId),
        answer: async () => ({ result: true, ...(await getUser()) }),
        record: 'user',
        name: `award/${this.nomination}/to/${award.user}`,
      })
      return this.sendAward('/api/v1/stars/reward', award, ifUnanswered)
    },
    /** Without `reward` its kind stays. */
    rewardEdit({ id, ...award }: { id: Id; user: Id; text: string; reward?: Id }) {
      const find = async () => {
        const answer = await this.getUserById({ id: award.user })
        const now = toArray(answer.user.starHistories).find((one) => sameId(one.id, id))
        const isKind = !award.reward || sameId(now?.reward.id, award.reward)
        return isKind && hasSameWords(now?.text, award.text)
          ? { result: true, ...answer }
          : undefined
      }
      const ifUnanswered = checkSaved(find, { record: 'user' })
      return this.sendAward(portalPath`/api/v1/stars/reward/${id}`, award, ifUnanswered)
    },
    async rewardDelete(id: Id) {
      const person = starUsers
        .all()
        .find(({ starHistories }) => starHistories.some((award) => sameId(award.id, id)))
      const answer = await this.sendAward(portalPath`/api/v1/stars/delete/${id}`)
      if (!answer && person) await this.getUserById({ id: person.id }).catch(() => {})
    },
    async sendAward(address: string, form?: object, ifUnanswered?: IfUnanswered<AwardAnswer>) {
      const { nomination } = this
      const { data } = await portalHttpClient.post<AwardAnswer>(address, form && toFormData(form), {
        params: { type: nomination },
        ifUnanswered,
      })
      const user = recordIn(data.user)
      if (user) this.take(data, nomination)
      return data.result ? user : undefined
    },
  },
})
