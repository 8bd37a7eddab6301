import { themes } from './brainbattle-questions'
import {
  inOwnOrder,
  findById,
  notFound,
  portalModule,
  readForm,
  refuse,
  signedIn,
  type Call,
} from './http'
import { fullName, type Person } from './people'
import { hour } from './times'
import { userAvatar } from './users'

interface GivenAnswer {
  status: 'success' | 'fail' | 'timeout'
  answer: string
}

interface Round {
  theme: number
  /** The indexes of its three questions within the theme. */
  questions: number[]
  /** The answers of both players. */
  given: [GivenAnswer[], GivenAnswer[]]
}

/** 0: the player who started the game. */
type Side = 0 | 1
type Player = number | 'bot'

interface Game {
  id: number
  players: [Player, Player]
  rounds: Round[]
  started: number
  /** The time of the last move. */
  moved: number
  /** The question that is being answered. */
  open?: { side: Side; until: number }
  /** The points of both players after the game. */
  awarded?: [number, number]
}

export interface BrainbattleWorld {
  isAvailable: boolean
  games: Game[]
  /** Seconds to answer a question. */
  timer: number
  /** New games a day; 0 without a limit. */
  gamesADay: number
  /** How many of them bring points. */
  scoredADay: number
}

const roundsInGame = 3
const questionsInRound = 3
/** The time in milliseconds that a colleague takes for a move. The bot moves at once. */
const thinking = 20_000

export function exampleBrainbattle(people: Person[]): BrainbattleWorld {
  const idOf = (login: string) => people.find((person) => person.login === login)!.id
  const me = idOf('sokolova')
  const games: Game[] = []
  const begin = (players: [Player, Player], hoursAgo: number) => {
    const moment = Date.now() - hoursAgo * hour
    const game: Game = {
      id: 301 + games.length,
      players,
      rounds: [],
      started: moment,
      moved: moment,
    }
    games.push(game)
    return game
  }

  for (const [login, daysAgo] of [
    ['belkina', 2],
    ['bot', 3],
    ['romanova', 5],
    ['zaytsev', 8],
    ['krylova', 11],
    ['drozdov', 15],
  ] as const) {
    const other = login === 'bot' ? login : idOf(login)
    const game = begin(daysAgo % 2 ? [other, me] : [me, other], daysAgo * 24)
    while (turn(game) !== undefined) playAlone(game)
    game.awarded = [pointsFor(game, 0), pointsFor(game, 1)]
  }
  // The user's move.
  playAlone(begin([idOf('safin'), me], 27))
  const middle = begin([me, idOf('vorontsov')], 30)
  for (let move = 0; move < 3; move += 1) playAlone(middle)
  // The opponent's move.
  playAlone(begin([me, idOf('ilyin')], 25))

  return { isAvailable: true, games, timer: 20, gamesADay: 5, scoredADay: 3 }
}

/** The player who has to move; undefined in a finished game. The players take turns choosing the theme. */
function turn({ rounds }: Game): Side | undefined {
  const round = rounds.at(-1)
  const first = (Math.max(0, rounds.length - 1) % 2) as Side
  if (!round) return 0
  if (!hasAnswered(round, first)) return first
  const second = (1 - first) as Side
  if (!hasAnswered(round, second)) return second
  return rounds.length < roundsInGame ? second : undefined
}

function needsTheme(game: Game): boolean {
  const round = game.rounds.at(-1)
  const isOver = !round || (hasAnswered(round, 0) && hasAnswered(round, 1))
  return isOver && game.rounds.length < roundsInGame
}

/** Three themes that haven't been played in this game. */
function offeredThemes({ id, rounds }: Game): number[] {
  const unplayed = themes.map((_, i) => i).filter((i) => !rounds.some(({ theme }) => theme === i))
  return [0, 1, 2].map((i) => unplayed[(id + rounds.length + i) % unplayed.length]!)
}

function startRound(game: Game, theme: number) {
  const all = themes[theme]!.questions.map((_, i) => i)
  const questions = all.filter((i) => i !== game.id % all.length).slice(0, questionsInRound)
  game.rounds.push({ theme, questions, given: [[], []] })
}

const questionAt = (round: Round, place: number) =>
  themes[round.theme]!.questions[round.questions[place]!]!

function give(game: Game, side: Side, answer?: string) {
  const round = game.rounds.at(-1)!
  const [, right] = questionAt(round, round.given[side].length)
  const status = answer === undefined ? 'timeout' : answer === right ? 'success' : 'fail'
  round.given[side].push({ status, answer: answer ?? '' })
  game.moved = Date.now()
  game.open = undefined
}

/** A pseudo-random number from 0 to 1. */
function pseudoRandom(seed: number): number {
  const number = Math.sin(seed) * 10_000
  return number - Math.floor(number)
}

/** Makes a move for a player: chooses the theme, if necessary, and answers the questions. */
function playAlone(game: Game) {
  const side = turn(game)
  if (side === undefined) return
  if (needsTheme(game)) startRound(game, offeredThemes(game)[game.id % 3]!)
  const round = game.rounds.at(-1)!
  const { moved } = game
  while (round.given[side].length < questionsInRound) {
    const place = round.given[side].length
    const [, right, wrong] = questionAt(round, place)
    const random = pseudoRandom(game.id * 100 + game.rounds.length * 10 + place * 2 + side)
    give(game, side, random < 0.65 ? right : wrong)
  }
  if (moved < Date.now() - hour) game.moved = moved
}

const hasAnswered = ({ given }: Round, side: Side) => given[side].length === questionsInRound

const rightAnswers = (game: Game, side: Side) =>
  game.rounds.flatMap(({ given }) => given[side]).filter(({ status }) => status === 'success')
    .length

const sideOf = (game: Game, { id }: Person): Side => (game.players[0] === id ? 0 : 1)

function result(game: Game, side: Side) {
  const ahead = rightAnswers(game, side) - rightAnswers(game, (1 - side) as Side)
  return ahead > 0 ? 'win' : ahead < 0 ? 'lose' : 'draw'
}

const pointsFor = (game: Game, side: Side) => ({ win: 15, draw: 5, lose: 0 })[result(game, side)]

/** Plays for the bot, and after a while for colleagues who are online but not signed in to the app. */
function letOthersMove(c: Call, game: Game) {
  const { people, sessions, brainbattle } = c.var.world
  const signedInIds = new Set(sessions.values())
  for (let side = turn(game); side !== undefined; side = turn(game)) {
    const player = game.players[side]
    const person = people.find(({ id }) => id === player)
    const isReady = person?.online && Date.now() - game.moved > thinking
    if (player !== 'bot' && (!isReady || signedInIds.has(person!.id))) break
    playAlone(game)
  }
  if (turn(game) !== undefined || game.awarded) return
  const award = (side: Side) => {
    const person = people.find(({ id }) => id === game.players[side])
    if (!person || scoredLeft(brainbattle, person, game) === 0) return 0
    person.score += pointsFor(game, side)
    return pointsFor(game, side)
  }
  game.awarded = [award(0), award(1)]
}

function startedToday({ games }: BrainbattleWorld, { id }: Person, except?: Game): number {
  const today = new Date().toDateString()
  return games.filter(
    (game) =>
      game !== except &&
      game.players.includes(id) &&
      new Date(game.started).toDateString() === today,
  ).length
}

const gamesLeft = (world: BrainbattleWorld, person: Person) =>
  Math.max(0, world.gamesADay - startedToday(world, person))

const scoredLeft = (world: BrainbattleWorld, person: Person, except?: Game) =>
  Math.max(0, world.scoredADay - startedToday(world, person, except))

function limits(c: Call, me: Person) {
  const { brainbattle } = c.var.world
  return { gameLimit: gamesLeft(brainbattle, me), gameLimitTotal: brainbattle.gamesADay }
}

function playerCard(c: Call, player: Player | undefined) {
  const { people, brainbattle } = c.var.world
  const person = people.find(({ id }) => id === player)
  if (!person) return { id: '', firstName: 'Quorvane', lastName: '', online: true, gameLimit: 1 }
  return {
    id: person.id,
    firstName: person.firstName,
    lastName: person.lastName,
    avatar: userAvatar(c, person).image,
    online: person.online,
    post: person.position,
    city: { title: person.city },
    gameLimit: gamesLeft(brainbattle, person),
  }
}

function summary(game: Game, me: Person) {
  const side = sideOf(game, me)
  const isOver = turn(game) === undefined
  return {
    id: game.id,
    status: isOver ? 'finished' : 'playing',
    available: turn(game) === side,
    ...(isOver && { result: result(game, side) }),
    score: rightAnswers(game, side),
    // The opponent's answers of a round are hidden until the user has answered.
    opponentScore: rightAnswers(
      { ...game, rounds: game.rounds.filter((round) => hasAnswered(round, side)) },
      (1 - side) as Side,
    ),
    timeout: isOver ? 0 : Math.max(0, Math.round((game.moved + 48 * hour - Date.now()) / 1000)),
  }
}

const opponentOf = (game: Game, me: Person) => game.players[1 - sideOf(game, me)]

const cardWithGame = (c: Call, game: Game, me: Person) => ({
  ...playerCard(c, opponentOf(game, me)),
  session: summary(game, me),
})

function myGames(c: Call, me: Person): Game[] {
  const games = c.var.world.brainbattle.games.filter(({ players }) => players.includes(me.id))
  for (const game of games) letOthersMove(c, game)
  return inOwnOrder(
    c,
    games.sort((a, b) => b.moved - a.moved),
  )
}

const gameOf = (c: Call, me: Person) => findById(c, myGames(c, me))

/** Hides the right answers and the opponent's until the user has answered. */
function roundAs(side: Side, round: Round) {
  const mine = round.given[side]
  const others = round.given[1 - side]!
  return {
    title: themes[round.theme]!.title,
    questions: mine.length
      ? round.questions.map((_, place) => {
          const [text, right] = questionAt(round, place)
          const isDecided = place < mine.length
          return {
            text: isDecided ? text : '',
            answer: isDecided ? right : '',
            userStatus: mine[place] ?? null,
            opponentStatus:
              hasAnswered(round, side) && others.length > 0 ? (others[place] ?? {}) : null,
          }
        })
      : [],
  }
}

function sessionAnswer(c: Call, game: Game, me: Person) {
  const side = sideOf(game, me)
  const isOver = turn(game) === undefined
  return {
    result: true,
    ...limits(c, me),
    session: {
      ...summary(game, me),
      status: isOver ? 'finished' : needsTheme(game) ? 'theme_selecting' : 'playing',
      opponent: playerCard(c, opponentOf(game, me)),
      ...(game.rounds.length > 0 && { rounds: game.rounds.map((round) => roundAs(side, round)) }),
      awardedScore: game.awarded?.[side] ?? 0,
    },
  }
}

function themesAnswer(c: Call, game: Game, me: Person) {
  return {
    result: true,
    themes: offeredThemes(game).map((id) => ({ id, title: themes[id]!.title })),
    session: {
      round: game.rounds.length + 1,
      opponent: playerCard(c, opponentOf(game, me)),
    },
  }
}

/** A question; after the answer, with the right one. */
function questionAnswer(c: Call, game: Game, me: Person, round: Round, place: number) {
  const side = sideOf(game, me)
  const [text, ...answers] = questionAt(round, place)
  const given = round.given[side]
  const isDecided = place < given.length
  const isMyMove = turn(game) === side
  const hasNext = given.length < questionsInRound
  return {
    result: true,
    session: {
      questions: round.questions.map((_, i) => given[i]?.status ?? null),
      round: game.rounds.indexOf(round) + 1,
      opponent: playerCard(c, opponentOf(game, me)),
      available: isMyMove,
      status: hasNext ? 'answering' : isMyMove && needsTheme(game) ? 'theme_selecting' : 'playing',
    },
    question: {
      text,
      timer: isDecided ? 0 : Math.max(1, Math.ceil((game.open!.until - Date.now()) / 1000)),
      answers: answers
        .map((text, i) => ({ id: i + 1, text, ...(isDecided && { correct: i === 0 }) }))
        // Mixed, but in the same order for each request.
        .sort((a, b) => ((a.id * 7 + place + game.id) % 5) - ((b.id * 7 + place + game.id) % 5)),
    },
  }
}

/** The round in which the person has to answer. */
function roundToAnswer(c: Call, game: Game, me: Person): Round {
  if (turn(game) === sideOf(game, me) && !needsTheme(game)) return game.rounds.at(-1)!
  return refuse(c, 400, {
    ru: 'Сейчас ход соперника',
    en: 'It is your opponent’s move',
    ky: 'Азыр атаандашыңыздын жүрүшү',
    uz: 'Hozir raqibingizning navbati',
  })
}

export const brainbattle = portalModule()

brainbattle.get('/api/v1/brainbattle', (c) => {
  const me = signedIn(c)
  const world = c.var.world.brainbattle
  if (!world.isAvailable) return c.json({ available: false })
  const games = myGames(c, me)
  const cards = (isIn: (game: Game) => boolean) =>
    games.filter(isIn).map((game) => cardWithGame(c, game, me))
  return c.json({
    available: true,
    current: cards((game) => turn(game) === sideOf(game, me)),
    idle: cards((game) => turn(game) === 1 - sideOf(game, me)),
    history: cards((game) => turn(game) === undefined),
    ...limits(c, me),
    dayScoreLimit: world.scoredADay,
    todayScoredSessionsLeft: scoredLeft(world, me),
    scoreDisabled: false,
  })
})

brainbattle.get('/api/v1/brainbattle/search', (c) => {
  const me = signedIn(c)
  const term = (c.req.query('term') ?? '').trim().toLowerCase()
  const running = myGames(c, me).filter((game) => turn(game) !== undefined)
  const found = c.var.world.people.filter(
    (person) =>
      person.id !== me.id && !person.deleted && fullName(person).toLowerCase().includes(term),
  )
  return c.json({
    items: found.map((person) => {
      const game = running.find(({ players }) => players.includes(person.id))
      return game ? cardWithGame(c, game, me) : playerCard(c, person.id)
    }),
    ...limits(c, me),
  })
})

brainbattle.get('/api/v1/brainbattle/invite/:id', (c) => {
  const me = signedIn(c)
  const { brainbattle: world, people } = c.var.world
  const requestedId = c.req.param('id')
  const other = people.find(({ id }) => id === Number(requestedId) && id !== me.id)
  if (!other && requestedId !== 'bot') return refuse(c, 404, notFound)
  const player: Player = other?.id ?? 'bot'
  const running = world.games.find(
    (game) =>
      game.players.includes(me.id) && game.players.includes(player) && turn(game) !== undefined,
  )
  if (running) return c.json({ session: { id: running.id } })
  const isOver = gamesLeft(world, me) === 0 || (other && gamesLeft(world, other) === 0)
  if (world.gamesADay && isOver) {
    return refuse(c, 400, {
      ru: 'На сегодня игры закончились',
      en: 'No more games for today',
      ky: 'Бүгүнкү оюндар бүттү',
      uz: 'Bugungi oʻyinlar tugadi',
    })
  }
  const now = Date.now()
  const id = Math.max(300, ...world.games.map((game) => game.id)) + 1
  world.games.push({
    id,
    players: [me.id, player],
    rounds: [],
    started: now,
    moved: now,
  })
  return c.json({ session: { id } })
})

brainbattle.get('/api/v1/brainbattle/session/:id', (c) => {
  const me = signedIn(c)
  return c.json(sessionAnswer(c, gameOf(c, me), me))
})

brainbattle.get('/api/v1/brainbattle/session/:id/themes', (c) => {
  const me = signedIn(c)
  return c.json(themesAnswer(c, gameOf(c, me), me))
})

brainbattle.post('/api/v1/brainbattle/session/:id/themes', async (c) => {
  const me = signedIn(c)
  const game = gameOf(c, me)
  const theme = Number((await readForm(c)).text('theme'))
  const canChoose = turn(game) === sideOf(game, me) && needsTheme(game)
  if (!canChoose || !offeredThemes(game).includes(theme)) return refuse(c, 400, notFound)
  const answer = themesAnswer(c, game, me)
  startRound(game, theme)
  return c.json(answer)
})

brainbattle.get('/api/v1/brainbattle/session/:id/question', (c) => {
  const me = signedIn(c)
  const game = gameOf(c, me)
  const round = roundToAnswer(c, game, me)
  const side = sideOf(game, me)
  const place = round.given[side].length
  if (game.open && game.open.until <= Date.now()) {
    give(game, side)
    letOthersMove(c, game)
  } else {
    game.open ??= { side, until: Date.now() + c.var.world.brainbattle.timer * 1000 }
  }
  return c.json(questionAnswer(c, game, me, round, place))
})

brainbattle.post('/api/v1/brainbattle/session/:id/question', async (c) => {
  const me = signedIn(c)
  const game = gameOf(c, me)
  const round = roundToAnswer(c, game, me)
  const side = sideOf(game, me)
  const place = round.given[side].length
  const id = Number((await readForm(c)).text('answer'))
  const answer = questionAt(round, place).slice(1)[id - 1]
  if (!game.open || !answer) return refuse(c, 400, notFound)
  // An answer sent at the last moment still counts.
  give(game, side, game.open.until + 1500 > Date.now() ? answer : undefined)
  letOthersMove(c, game)
  return c.json(questionAnswer(c, game, me, round, place))
})
