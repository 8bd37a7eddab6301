import { defineStore } from 'pinia'
import { Failure } from '@/core/failure'
import { checkSaved } from '@/core/offline/if-unanswered'
import { whenReleased } from '@/core/phone/press'
import { coerceTo, toArray } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import type {
  BrainbattleOpponents,
  BrainbattlePlayerCard,
  BrainbattleQuestionPhase,
  BrainbattleSession,
  BrainbattleThemesPhase,
  OwnLimits,
} from './game'

export type GameView = 'StartView' | 'FlowView' | 'ThemeView' | 'AnswerView'

/** Always there to play with, and found by every word that finds somebody. */
const botPlayer: BrainbattlePlayerCard = {
  id: 'bot',
  firstName: 'Quorvane',
  lastName: '',
  online: true,
  gameLimit: 1,
}

/** The portal may answer that it has nothing to give: the game has moved on meanwhile. */
function delivered<Phase extends { result?: boolean }>(
  { data }: { data: Phase },
  needed: keyof Phase,
): Phase {
  const isThere = Object.keys(data[needed] ?? {}).length > 0
  if (!data.result || !isThere) throw new Failure('The portal has not delivered the game')
  return data
}

const nobody = { firstName: '', lastName: '' }
function readQuestion(response: { data: BrainbattleQuestionPhase }) {
  const phase = coerceTo(
    {
      session: { questions: [], round: 1, opponent: nobody },
      question: { text: '', timer: 0, answers: [] },
    },
    delivered(response, 'question'),
  )
  // What is still to be answered may have no word at all: a round has three questions.
  const { questions } = phase.session
  while (questions.length < 3) questions.push('')
  return phase
}

/** The portal runs the game. The store holds what it told last, and which view of it is shown. */
export const useBrainbattleStore = defineStore('brainbattle', {
  state: () => ({
    opponentsUsers: undefined as BrainbattleOpponents | undefined,
    keyword: '',
    sessionId: null as Id | null,
    session: undefined as BrainbattleSession | undefined,
    themesPhase: undefined as BrainbattleThemesPhase | undefined,
    questionPhase: undefined as BrainbattleQuestionPhase | undefined,
    activeComponent: 'StartView' as GameView,
    /** Counts the views: the next question is one of its own, too. */
    componentKey: 1,
  }),
  getters: {
    currentTheme: (state) => state.session?.session.rounds?.at(-1)?.title ?? '',
  },
  actions: {
    setActiveComponent(view: GameView) {
      this.componentKey += 1
      this.activeComponent = view
    },
    openGame(id: Id) {
      if (!sameId(id, this.sessionId)) this.session = undefined
      this.sessionId = id
      this.setActiveComponent('FlowView')
    },
    openList() {
      this.keyword = ''
      this.setActiveComponent('StartView')
    },

    async getOpponents() {
      const { data } = await portalHttpClient.get<BrainbattleOpponents>('/api/v1/brainbattle')
      // They come anew by themselves: no other player slips under a finger.
      await whenReleased()
      this.opponentsUsers = data
      return data
    },
    /** With the bot first, if anybody was found. Everybody carries what is left to the user today. */
    async searchUsers(term: string): Promise<BrainbattlePlayerCard[]> {
      const { data } = await portalHttpClient.get<OwnLimits & { items: BrainbattlePlayerCard[] }>(
        '/api/v1/brainbattle/search',
        { params: { term } },
      )
      const found = toArray(data.items)
      const players = found.length > 0 ? [botPlayer, ...found] : []
      return players.map((player) => ({
        ...player,
        curUserGameLimit: data.gameLimit,
        curUserGameLimitTotal: data.gameLimitTotal,
      }))
    },
    /** Begins a game, though it is a GET. */
    async inviteUser(id: Id): Promise<Id> {
      const find = async () => {
        const { current, idle } = await this.getOpponents()
        const players = [...toArray(current), ...toArray(idle)]
        const session = players.find((one) => sameId(one.id || 'bot', id))?.session
        return session && { session }
      }
      const { data } = await portalHttpClient.get<{ session: { id: Id } }>(
        portalPath`/api/v1/brainbattle/invite/${id}`,
        { isWrite: true, ifUnanswered: checkSaved(find, { record: 'session' }) },
      )
      return data.session.id
    },

    async getSession(id: Id) {
      const response = await portalHttpClient.get<BrainbattleSession>(
        portalPath`/api/v1/brainbattle/session/${id}`,
      )
      const data = coerceTo(
        { session: { id, opponent: nobody, rounds: [] } },
        delivered(response, 'session'),
      )
      // Another game may have been opened meanwhile.
      if (id === this.sessionId) this.session = data
      return data
    },
    async getThemesPhase(id: Id) {
      const response = await portalHttpClient.get<BrainbattleThemesPhase>(
        portalPath`/api/v1/brainbattle/session/${id}/themes`,
      )
      const data = coerceTo(
        { session: { round: 1, opponent: nobody }, themes: [] },
        delivered(response, 'themes'),
      )
      if (id === this.sessionId) this.themesPhase = data
      return data
    },
    async pickTheme({ sessionId, themeId }: { sessionId: Id; themeId: Id }) {
      const find = async () => {
        const { status } = (await this.getSession(sessionId)).session
        return status === 'theme_selecting' ? undefined : {}
      }
      await portalHttpClient.post(
        portalPath`/api/v1/brainbattle/session/${sessionId}/themes`,
        toFormData({ theme: themeId }),
        { ifUnanswered: checkSaved(find, { isStep: true }) },
      )
    },
    /** With it the question's time begins to run. */
    async getQuestionPhase(id: Id) {
      const data = readQuestion(
        await portalHttpClient.get<BrainbattleQuestionPhase>(
          portalPath`/api/v1/brainbattle/session/${id}/question`,
        ),
      )
      if (id === this.sessionId) this.questionPhase = data
      return data
    },
    async postQuestionResult({ sessionId, answerId }: { sessionId: Id; answerId: Id }) {
      const data = readQuestion(
        await portalHttpClient.post<BrainbattleQuestionPhase>(
          portalPath`/api/v1/brainbattle/session/${sessionId}/question`,
          toFormData({ answer: answerId }),
        ),
      )
      // Decided, however much time was left for it.
      data.question.timer = 0
      if (sessionId === this.sessionId) this.questionPhase = data
      return data
    },
  },
})
