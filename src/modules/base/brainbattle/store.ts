import { defineStore } from 'pinia'
import { Failure } from '@/core/failure'
import { checkSaved } from '@/core/offline/if-unanswered'
import { whenReleased } from '@/core/phone/taps'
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

/** Added to all search results. */
const botPlayer: BrainbattlePlayerCard = {
  id: 'bot',
  firstName: 'Quorvane',
  lastName: '',
  online: true,
  gameLimit: 1,
}

/** Throws if the answer is empty, as when the game has reached another phase meanwhile. */
function assertPhase<Phase extends { result?: boolean }>(
  { data }: { data: Phase },
  requiredField: keyof Phase,
): Phase {
  const hasField = Object.keys(data[requiredField] ?? {}).length > 0
  if (!data.result || !hasField) throw new Failure('The portal has not delivered the game')
  return data
}

const emptyPlayer = { firstName: '', lastName: '' }
function readQuestion(response: { data: BrainbattleQuestionPhase }) {
  const phase = coerceTo(
    {
      session: { questions: [], round: 1, opponent: emptyPlayer },
      question: { text: '', timer: 0, answers: [] },
    },
    assertPhase(response, 'question'),
  )
  // A round has three questions. The status of unanswered ones may be missing.
  const { questions } = phase.session
  while (questions.length < 3) questions.push('')
  return phase
}

/** Holds the portal's last answers about a game and the current view. All rules are the portal's. */
export const useBrainbattleStore = defineStore('brainbattle', {
  state: () => ({
    opponentsUsers: undefined as BrainbattleOpponents | undefined,
    keyword: '',
    sessionId: null as Id | null,
    session: undefined as BrainbattleSession | undefined,
    themesPhase: undefined as BrainbattleThemesPhase | undefined,
    questionPhase: undefined as BrainbattleQuestionPhase | undefined,
    activeComponent: 'StartView' as GameView,
    /** Counts up with each view, so that the next question gets a new component. */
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
      // The list refreshes by itself: don't move its rows during a tap.
      await whenReleased()
      this.opponentsUsers = data
      return data
    },
    /** Adds the bot to the players found, and the user's limits to each of them. */
    async searchUsers(term: string): Promise<BrainbattlePlayerCard[]> {
      const { data } = await portalHttpClient.get<OwnLimits & { items: BrainbattlePlayerCard[] }>(
        '/api/v1/brainbattle/search',
        { params: { term } },
      )
      const items = toArray(data.items)
      const players = items.length > 0 ? [botPlayer, ...items] : []
      return players.map((player) => ({
        ...player,
        curUserGameLimit: data.gameLimit,
        curUserGameLimitTotal: data.gameLimitTotal,
      }))
    },
    /** Starts a game, although the request is a GET. */
    async inviteUser(id: Id): Promise<Id> {
      const find = async () => {
        const { current, idle } = await this.getOpponents()
        const players = [...toArray(current), ...toArray(idle)]
        const session = players.find((player) => sameId(player.id || 'bot', id))?.session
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
        { session: { id, opponent: emptyPlayer, rounds: [] } },
        assertPhase(response, 'session'),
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
        { session: { round: 1, opponent: emptyPlayer }, themes: [] },
        assertPhase(response, 'themes'),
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
    /** The request starts the question's timer. */
    async getQuestionPhase(id: Id) {
      const data = readQuestion(
        await portalHttpClient.get<BrainbattleQuestionPhase>(
          portalPath`/api/v1/brainbattle/session/${id}/question`,
          { isWrite: true },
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
      // Some portals still send the remaining time.
      data.question.timer = 0
      if (sessionId === this.sessionId) this.questionPhase = data
      return data
    },
  },
})
