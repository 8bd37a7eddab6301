import type { Id } from '@/core/store/entities'

/** What a player may still start today. Without a daily limit there is nothing to count. */
export interface Limits {
  /** New games that are left to the player in question, of all that have a place in a day. */
  curUserGameLimit?: number
  curUserGameLimitTotal?: number
  /** … and to the other one. */
  gameLimit?: number
}

/** What the portal tells of the user's own day. */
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
  /** "finished", or another word while it runs. */
  status: string
  /** It is the user's move. */
  available?: boolean
  result?: string
  score?: number
  opponentScore?: number
  /** Seconds left for the move. */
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
  /** Games for points: a day's, and those still left. */
  dayScoreLimit?: number
  todayScoredSessionsLeft?: number
  scoreDisabled?: boolean
}

export interface AnswerStatus {
  /** "success", "fail" or "timeout"; anything else is still to be answered. */
  status?: string
  answer?: string
}

export interface RoundQuestion {
  text: string
  /** The right one. */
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
    /** The status words of the round's questions. */
    questions: string[]
    round: number
    opponent: Player
    available?: boolean
    /** What comes next: "answering", "theme_selecting", or nothing for now. */
    status: string
  }
  question: {
    text: string
    /** Seconds to answer; none once it is decided. */
    timer?: number
    answers: { id: Id; text: string; correct?: boolean }[]
  }
}

export const isBot = ({ id }: { id?: Id | null }) => !id || id === 'bot'

/** What the portal doesn't tell it decides when it is asked for a game. */
const isSpent = (left?: number) => (left ?? 1) <= 0

/** Why no new game can start between two players today, as a text key; nothing when it can. */
export function whyNoGame(limits: Limits): string | undefined {
  if ((limits.curUserGameLimitTotal ?? 0) <= 0) return undefined
  if (isSpent(limits.curUserGameLimit)) return 'brainbattle.components.Tooltip.user_games_are_over'
  if (isSpent(limits.gameLimit)) return 'brainbattle.components.Tooltip.opponent_games_are_over'
  return undefined
}

interface GamesMessage {
  picture?: 'points' | 'ghost'
  /** Text keys, with the number that stands in them. */
  texts: [key: string, count?: number][]
}

/** What is said about the games of the day; the first that fits. */
export function gamesMessage(day: BrainbattleOpponents): GamesMessage | undefined {
  const { gameLimit, gameLimitTotal, dayScoreLimit, scoreDisabled } = day
  const scored = day.todayScoredSessionsLeft ?? 0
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
