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
  markLoaded,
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
  /** 'finished', 'subtotal', or another value without winners. */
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
  /** The user may edit all awards. */
  currentUserIdAdmin?: boolean
  isNeedShowText?: boolean
  isNeedShowMarker?: boolean
}

interface AwardAnswer {
  result?: boolean
  user: StarUser
  rewards?: StarReward[] | null
}

/** The current request for the nominations, shared by all callers. */
let loadingNominations: Promise<void> | undefined

export const useStarsStore = defineStore('stars', {
  // The draft of an award belongs to its nomination, which must be the same after a restart.
  persist: ['nomination', 'nominationList'],
  state: () => ({
    /** The type of the current nomination; null if there is none. */
    nomination: 'default' as string | null,
    nominationList: [] as StarNomination[],
    /** The user's id in the rating, whose card comes first. */
    currentUserId: null as Id | null,
    rating: emptyList<Id>(),
    /** The prize places of the chosen month; undefined until loaded. */
    winners: undefined as StarWinner[] | undefined,
    /** All places of the chosen month. */
    results: emptyList<StarWinner>(),
    categoryStatus: null as string | null,
    periodList: [] as StarPeriod[],
    /** Null: the portal chooses the last finished month. */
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
    /** Changes the nomination and drops the data of the previous one. */
    openNomination(type: string | null) {
      if (type === this.nomination) return
      this.nomination = type
      this.rating = emptyList()
      for (const { id } of starUsers.all()) starUsers.remove(id)
      this.clearWinners()
    },
    selectPeriod(id: Id | null) {
      this.selectedPeriod = id
      this.results = emptyList()
    },
    clearWinners() {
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
      markLoaded(this.nominationList)
    },
    /** A nomination with dates may end, so it counts as known for an hour only. */
    isNominationKnown(): boolean {
      const { nomination, nominationList } = this
      const isRecent = nomination === 'default' || ageOf(nominationList) < 60 * 60_000
      return isRecent && nominationList.some(({ type }) => type === nomination)
    },
    /** Loads the nominations. If the current one no longer exists, the first one is opened. */
    getNominations(): Promise<void> {
      loadingNominations ??= this.getNominationList()
        .then(() => {
          const exists = this.nominationList.some(({ type }) => type === this.nomination)
          if (!exists) this.openNomination(this.nominationList[0]?.type ?? null)
        })
        .finally(() => {
          loadingNominations = undefined
        })
      return loadingNominations
    },

    async getRating(page: number): Promise<Page<Id>> {
      if (!this.isNominationKnown()) await this.getNominations()
      const { nomination } = this
      if (!nomination) return { items: [], hasMore: false }
      const { data } = await portalHttpClient.get<RatingAnswer>('/api/v1/stars/rating', {
        params: { page, type: nomination },
      })
      // The nomination was changed meanwhile.
      if (nomination !== this.nomination) return { items: [], hasMore: false }
      const { currentUserRating: me, pagination } = data
      const users = toArray(data.users)
      starUsers.put(withAwards(me ? [me, ...users] : users))
      // Later pages may lack the user.
      if (me || page === 1) this.currentUserId = me?.id ?? null
      return { items: users.map(({ id }) => id), hasMore: hasMoreAfter(pagination) }
    },

    async findPeople(term: string) {
      const { data } = await portalHttpClient.get<RatingAnswer>('/api/v1/stars/rating', {
        params: { page: 1, term, type: this.nomination },
      })
      return withAwards(data.users)
    },

    /** Loads the prize places. */
    async getWinners(): Promise<void> {
      const answer = await this.fetchWinners({ page: 1 })
      // In place of a month without winners the last one is shown: only its winners lead to the page where the
      // user can choose another month.
      if (answer?.users.length === 0 && this.selectedPeriod !== null) {
        this.selectPeriod(null)
        return this.getWinners()
      }
      if (answer) this.winners = answer.users
      else if (!this.nomination) this.winners = []
    },
    async getResults(page: number): Promise<Page<StarWinner>> {
      const answer = await this.fetchWinners({ page, show_all: true })
      return { items: answer?.users ?? [], hasMore: hasMoreAfter(answer?.pagination) }
    },
    /** Resolves to undefined if the nomination or month was changed meanwhile. */
    async fetchWinners({ page, ...query }: { page: number; show_all?: true }) {
      if (!this.isNominationKnown()) await this.getNominations()
      const { nomination: type, selectedPeriod } = this
      if (!type) return undefined
      const periodId = (type === 'default' && selectedPeriod) || undefined
      const { data } = await portalHttpClient.get<WinnersAnswer>('/api/v1/stars/winners', {
        params: { page, periodId, ...query, type },
      })
      if (type !== this.nomination || selectedPeriod !== this.selectedPeriod) return undefined
      this.periodList = data.periodList ?? []
      this.categoryStatus = data.status ?? null
      return { ...data, users: withAwards(data.users) }
    },

    /** Loads a person with their awards, and the awards that the user can give. */
    async getUserById({ id, historyId }: { id: Id; historyId?: Id }) {
      const { nomination } = this
      const { data } = await portalHttpClient.get<PersonAnswer>(
        portalPath`/api/v1/stars/user/${id}`,
        {
          params: { type: nomination, historyId },
        },
      )
      this.putPerson({ ...data, user: withId(data.user, id) }, nomination)
      return data
    },
    /** Stores a person, unless the nomination was changed meanwhile. */
    putPerson(
      { user, rewards }: Pick<PersonAnswer, 'user' | 'rewards'>,
      nomination: string | null,
    ) {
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
    /** Without `reward` the kind stays. */
    rewardEdit({ id, ...award }: { id: Id; user: Id; text: string; reward?: Id }) {
      const find = async () => {
        const answer = await this.getUserById({ id: award.user })
        const saved = toArray(answer.user.starHistories).find((award) => sameId(award.id, id))
        const isSameKind = !award.reward || sameId(saved?.reward.id, award.reward)
        return isSameKind && hasSameWords(saved?.text, award.text)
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
      if (user) this.putPerson(data, nomination)
      return data.result ? user : undefined
    },
  },
})
