import type { Id } from '@/core/store/entities'

/** The new games that two players may still start today. */
export interface Limits {
  /** The user's remaining games. */
  curUserGameLimit?: number
  /** The user's daily limit; 0 without one. */
  curUserGameLimitTotal?: number
  /** The opponent's remaining games. */
  gameLimit?: number
}

/** The user's remaining games and daily limit. */
export interface OwnLimits {
  gameLimit?: number
  gameLimitTotal?: number
}

export interface Player {
  /** Empty for the bot. */
  id?: Id
  firstName: string
  lastName: string
  avatar?: string | null
  online?: boolean
}

interface GameSummary {
  id: Id
  /** "finished", or any other value during the game. */
  status: string
  /** It is the user's move. */
  available?: boolean
  result?: string
  score?: number
  opponentScore?: number
  /** The remaining seconds for the move. */
  timeout?: number
}

export interface BrainbattlePlayerCard extends Player, Limits {
  post?: string
  city?: { title?: string } | null
  session?: GameSummary
}

export interface BrainbattleOpponents extends OwnLimits {
  available?: boolean | number
  current?: BrainbattlePlayerCard[]
  idle?: BrainbattlePlayerCard[]
  history?: BrainbattlePlayerCard[]
  /** The number of games a day that bring points. */
  dayScoreLimit?: number
  /** How many of them are left. */
  todayScoredSessionsLeft?: number
  scoreDisabled?: boolean
}

export interface AnswerStatus {
  /** "success", "fail" or "timeout"; any other value before the answer. */
  status?: string
  answer?: string
}

export interface RoundQuestion {
  text: string
  /** The right answer. */
  answer: string
  userStatus?: AnswerStatus | null
  /** Missing while the opponent's answers are hidden. */
  opponentStatus?: AnswerStatus | null
}

export interface Round {
  title: string
  questions?: RoundQuestion[]
}

export interface Game extends GameSummary {
  opponent: Player & { gameLimit?: number }
  rounds?: Round[]
  awardedScore?: number
}

export interface BrainbattleSession extends OwnLimits {
  result?: boolean
  session: Game
}

export interface BrainbattleThemesPhase {
  result?: boolean
  themes: { id: Id; title: string }[]
  session: { round: number; opponent: Player }
}

export interface BrainbattleQuestionPhase {
  result?: boolean
  session: {
    /** The statuses of the round's questions; see `AnswerStatus`. */
    questions: string[]
    round: number
    opponent: Player
    available?: boolean
    /** The next step: "answering" or "theme_selecting"; any other value if the opponent has to move. */
    status: string
  }
  question: {
    text: string
    /** The remaining seconds; 0 after the answer. */
    timer?: number
    answers: { id: Id; text: string; correct?: boolean }[]
  }
}

export const isBot = ({ id }: { id?: Id | null }) => !id || id === 'bot'

/** If the number is missing, the portal decides when the game is requested. */
const isExhausted = (gamesLeft?: number) => (gamesLeft ?? 1) <= 0

/** The text key of the reason why no new game can start today; undefined if one can. */
export function noGameReason(limits: Limits): string | undefined {
  if ((limits.curUserGameLimitTotal ?? 0) <= 0) return undefined
  if (isExhausted(limits.curUserGameLimit))
    return 'brainbattle.components.Tooltip.user_games_are_over'
  if (isExhausted(limits.gameLimit)) return 'brainbattle.components.Tooltip.opponent_games_are_over'
  return undefined
}

interface GamesMessage {
  picture?: 'points' | 'ghost'
  /** Text keys with their numbers. */
  texts: [key: string, count?: number][]
}

/** The message about today's games. */
export function gamesMessage(opponents: BrainbattleOpponents): GamesMessage | undefined {
  const { gameLimit, gameLimitTotal, dayScoreLimit, scoreDisabled } = opponents
  const scored = opponents.todayScoredSessionsLeft ?? 0
  const games = typeof gameLimit === 'number' && gameLimit >= 0 ? gameLimit : scored
  if (games && gameLimitTotal) {
    const available: [string, number] = ['games_available_today', games]
    return dayScoreLimit && !scoreDisabled
      ? { picture: 'points', texts: [available, ['games_and_points', Math.min(scored, games)]] }
      : { picture: 'ghost', texts: [available] }
  }
  if (games && scored && !scoreDisabled) {
    return { picture: 'points', texts: [['games_for_points_count', scored]] }
  }
  if (!games && !dayScoreLimit && !scoreDisabled) {
    return { picture: 'points', texts: [['playing_for_points']] }
  }
  if (gameLimit === 0) return { texts: [['games_are_over']] }
  return undefined
}
