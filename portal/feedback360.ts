import {
  inOwnOrder,
  notFound,
  paged,
  portalModule,
  readForm,
  refuse,
  say,
  seconds,
  signedIn,
  type Call,
} from './http'
import { fullName, type Person } from './people'
import { inDays, wallClock } from './times'
import { personOf, personSummary } from './users'

type Stage = 'choose' | 'confirm' | 'rate'

interface Answer {
  value: string | number | null
  dontKnow: boolean
}

/** One evaluator's answers about a person. */
interface Evaluation {
  isStarted: boolean
  isSubmitted: boolean
  isRefused: boolean
  answers: Map<number, Answer>
}

/** An evaluated person. */
interface Participant {
  userId: number
  stage: Stage
  evaluators: number[]
  headId: number | null
  hasChanged: boolean
  /** By the evaluator's id, including the self-evaluation. */
  evaluations: Map<number, Evaluation>
}

interface Campaign {
  id: number
  title: string
  description: string
  startPage: string
  start: Date
  finish: Date
  selectionDeadline?: Date
  confirmationDeadline?: Date
  status: 'in_progress' | 'finish' | 'result'
  maxEvaluators: number | null
  participants: Participant[]
}

/** 360-degree feedback. */
export interface Feedback360World {
  campaigns: Campaign[]
}

const tabTitles = {
  assessment: {
    ru: 'Мои оценки',
    en: 'My evaluations',
    ky: 'Менин баалоолорум',
    uz: 'Baholashlarim',
  },
  evaluating: { ru: 'Я оцениваю', en: "I'm evaluating", ky: 'Мен баалайм', uz: 'Men baholayman' },
  team: { ru: 'Моя команда', en: 'My team', ky: 'Менин командам', uz: 'Jamoam' },
  manage: { ru: 'Управление', en: 'Management', ky: 'Башкаруу', uz: 'Boshqaruv' },
}

const competencies = [
  {
    title: 'Работа в команде',
    questions: [
      'Делится знаниями и помогает коллегам, когда им трудно',
      'Говорит о проблеме прямо и спокойно, не обсуждая людей за спиной',
    ],
  },
  {
    title: 'Внимание к покупателю',
    questions: [
      'Слушает, прежде чем предложить',
      'Доводит просьбу покупателя до конца, даже если она выходит за рамки обязанностей',
    ],
  },
  {
    title: 'Ответственность',
    questions: ['Держит слово и предупреждает, если не успевает'],
  },
]
const openQuestions = [
  'Что у этого человека получается <b>особенно хорошо</b>?',
  'Что стоит начать делать иначе?',
]

const questions = [
  ...competencies.flatMap(({ questions }) => questions.map((text) => ({ type: 'scale', text }))),
  ...openQuestions.map((text) => ({ type: 'open', text })),
].map((question, i) => ({ id: 11 + i, ...question }))

const scaleLabels = {
  1: 'Почти никогда',
  2: 'Редко',
  3: 'Примерно в половине случаев',
  4: 'Часто',
  5: 'Почти всегда',
}

const rules = `<p>Оценка 360° помогает увидеть свою работу глазами тех, кто рядом каждый день.</p>
<ul><li>Оценивайте поступки, а не человека.</li><li>Вспомните последние полгода, а не последнюю неделю.</li><li>Не знаете — так и ответьте: «Не располагаю информацией».</li></ul>
<p><b>Кто увидит ответы.</b> Человек получит средние значения по группам. Тексты показываются без имени.</p>`

const startPage = `<p>Вам предстоит семь коротких вопросов. Это займёт около пяти минут.</p>
<p>Ответы можно прервать и продолжить позже: каждый сохраняется, как только вы переходите к следующему вопросу.</p>
<ol><li>Вспомните, как вы работали вместе в последние полгода.</li><li>Выберите место на шкале.</li><li>Ответьте своими словами на два последних вопроса.</li></ol>`

const newEvaluation = (): Evaluation => ({
  isStarted: false,
  isSubmitted: false,
  isRefused: false,
  answers: new Map(),
})

function answered(count: number, isSubmitted = false): Evaluation {
  const answers = questions.slice(0, count).map(({ id, type }): [number, Answer] => {
    const value = type === 'scale' ? 3 + (id % 3) : 'Спокойно объясняет и не бросает на полпути'
    return [id, { value, dontKnow: false }]
  })
  return { isStarted: true, isSubmitted, isRefused: false, answers: new Map(answers) }
}

export function exampleFeedback360(people: Person[]): Feedback360World {
  const participant = (
    userId: number,
    stage: Stage,
    evaluators: number[],
    evaluations: [number, Evaluation][] = [],
    hasChanged = false,
  ): Participant => ({
    userId,
    stage,
    evaluators,
    headId: people.find(({ id }) => id === userId)?.managerId ?? null,
    hasChanged,
    evaluations: new Map(evaluations),
  })
  const employees = people.filter(({ id, deleted }) => !deleted && ![9, 10].includes(id))
  const done = answered(questions.length, true)

  return {
    campaigns: [
      {
        id: 229,
        title: 'Обратная связь: осень',
        description:
          '<p>Дважды в год мы спрашиваем друг друга, что получается и что мешает. По итогам каждый составит план развития вместе с руководителем.</p>',
        startPage,
        start: inDays(-12),
        finish: inDays(16),
        selectionDeadline: inDays(3),
        confirmationDeadline: inDays(6),
        status: 'in_progress',
        maxEvaluators: 6,
        participants: [
          participant(1, 'rate', [3, 14, 4, 12]),
          participant(14, 'rate', [1, 17, 15], [[17, done]]),
          participant(21, 'rate', [1, 4, 22], [[1, answered(2)]]),
          participant(4, 'rate', [1, 21, 22]),
          participant(16, 'rate', [1, 8, 19], [[1, done]]),
          participant(3, 'confirm', [12, 11, 2, 13], [], true),
          participant(2, 'choose', []),
          participant(12, 'rate', [3, 11], [[1, done]], true),
          participant(11, 'rate', [2, 13, 3]),
          participant(13, 'confirm', [2, 11]),
        ],
      },
      {
        id: 324,
        title: 'Руководители магазинов: первый год',
        description: '',
        startPage: '',
        start: inDays(-2),
        finish: inDays(40),
        selectionDeadline: inDays(10),
        status: 'in_progress',
        maxEvaluators: 0,
        participants: [participant(1, 'choose', [3, 14, 16]), participant(14, 'choose', [])],
      },
      {
        id: 126,
        title: 'Обратная связь: весна',
        description: '<p>Весенний опрос закрыт. Спасибо всем, кто ответил.</p>',
        startPage: '',
        start: inDays(-210),
        finish: inDays(-180),
        status: 'result',
        maxEvaluators: null,
        participants: employees.map(({ id }) =>
          participant(
            id,
            'rate',
            [1, 3, 14].filter((other) => other !== id),
            [[id, done]],
          ),
        ),
      },
      {
        id: 98,
        title: 'Наставники стажёров',
        description: '',
        startPage: '',
        start: inDays(-60),
        finish: inDays(-31),
        status: 'finish',
        maxEvaluators: null,
        participants: [participant(1, 'rate', [10, 2, 13]), participant(3, 'rate', [10, 1])],
      },
    ],
  }
}

export const feedback360 = portalModule()
const base = '/api/v1/assessment360'

function person(c: Call, id: number) {
  return { ...personSummary(c, personOf(c, id)), url: `/profile/user/${id}` }
}

function summary(campaign: Campaign) {
  const { id, title, description, start, finish, status } = campaign
  const { selectionDeadline, confirmationDeadline } = campaign
  return {
    id,
    title,
    description,
    status,
    start: wallClock(start),
    finish: wallClock(finish),
    selectionDeadline: selectionDeadline && seconds(selectionDeadline),
    confirmationDeadline: confirmationDeadline && seconds(confirmationDeadline),
  }
}

function find(c: Call) {
  const campaign = c.var.world.feedback360.campaigns.find(
    ({ id }) => String(id) === c.req.param('assessmentId'),
  )
  const userId = Number(c.req.param('userId') ?? signedIn(c).id)
  const participant = campaign?.participants.find((participant) => participant.userId === userId)
  return campaign ? { campaign, participant } : refuse(c, 404, notFound)
}

function findParticipant(c: Call) {
  const { campaign, participant } = find(c)
  return participant ? { campaign, participant } : refuse(c, 404, notFound)
}

function forbid(c: Call): never {
  return refuse(c, 403, {
    ru: 'Эта оценка вам недоступна',
    en: 'You have no access to this evaluation',
    ky: 'Бул баалоо сизге жеткиликсиз',
    uz: 'Bu baholash sizga ochiq emas',
  })
}

function administrator(c: Call): Person {
  const me = signedIn(c)
  return me.isAdministrator ? me : forbid(c)
}

function statusOf(evaluation: Evaluation | undefined): string {
  if (!evaluation?.isStarted && !evaluation?.isRefused) return 'not_started'
  if (evaluation.isRefused) return 'cancelled'
  return evaluation.isSubmitted ? 'completed' : 'in_progress'
}

function row(c: Call, campaign: Campaign, participant: Participant, status: string) {
  return {
    assessment: summary(campaign),
    user: person(c, participant.userId),
    head: participant.headId ? person(c, participant.headId) : null,
    status,
  }
}

const all = (c: Call) =>
  c.var.world.feedback360.campaigns.flatMap((campaign) =>
    campaign.participants.map((participant) => ({ campaign, participant })),
  )

/** The evaluations that this person has to give or has given. */
const evaluatedBy = (c: Call, me: Person) =>
  all(c).filter(
    ({ campaign, participant: { userId, stage, evaluators, headId } }) =>
      campaign.status !== 'result' &&
      userId !== me.id &&
      stage === 'rate' &&
      (evaluators.includes(me.id) || headId === me.id),
  )

feedback360.get(`${base}/tabs`, (c) => {
  const me = signedIn(c)
  const leads = c.var.world.people.some(({ managerId }) => managerId === me.id)
  const keys: (keyof typeof tabTitles)[] = ['assessment', 'evaluating']
  if (leads) keys.push('team')
  if (me.isAdministrator) keys.push('manage')
  return c.json({ tabs: keys.map((key) => ({ key, text: say(c, tabTitles[key]) })) })
})

feedback360.get(`${base}/rules`, (c) => {
  signedIn(c)
  return c.json({ rules })
})

feedback360.get(`${base}/evaluating`, (c) => {
  const me = signedIn(c)
  return c.json({
    items: inOwnOrder(c, evaluatedBy(c, me)).map(({ campaign, participant }) =>
      row(c, campaign, participant, statusOf(participant.evaluations.get(me.id))),
    ),
  })
})

feedback360.get(`${base}/assessments`, (c) => {
  const me = signedIn(c)
  const own = all(c).filter(({ participant }) => participant.userId === me.id)
  return c.json({
    items: inOwnOrder(c, own).map(({ campaign, participant }) => {
      const isRated = participant.evaluations.get(me.id)?.isSubmitted
      const rating = isRated ? 'rated' : 'rate_self'
      return row(
        c,
        campaign,
        participant,
        participant.stage === 'rate' ? rating : participant.stage,
      )
    }),
  })
})

feedback360.get(`${base}/team`, (c) => {
  const me = signedIn(c)
  const term = (c.req.query('term') ?? '').toLowerCase()
  const team = all(c).filter(
    ({ participant }) =>
      participant.headId === me.id &&
      fullName(personOf(c, participant.userId)).toLowerCase().includes(term),
  )
  return c.json({
    users: team.map(({ campaign, participant }) => {
      const own = statusOf(participant.evaluations.get(me.id))
      const rating = own === 'completed' ? 'rated' : own
      return row(
        c,
        campaign,
        participant,
        participant.stage === 'rate' ? rating : participant.stage,
      )
    }),
  })
})

feedback360.get(`${base}/evaluating/:userId/assessment/:assessmentId/cancelled`, (c) => {
  const me = signedIn(c)
  const { participant } = findParticipant(c)
  if (participant.headId === me.id) return forbid(c)
  const evaluation = participant.evaluations.get(me.id) ?? newEvaluation()
  participant.evaluations.set(me.id, { ...evaluation, isRefused: true })
  participant.hasChanged = true
  return c.json({ success: true })
})

function survey(c: Call, campaign: Campaign, participant: Participant, me: Person) {
  const evaluation = participant.evaluations.get(me.id) ?? newEvaluation()
  const isAnswered = ({ id }: { id: number }) => evaluation.answers.has(id)
  const open = questions.findIndex((question) => !isAnswered(question))
  const next = evaluatedBy(c, me).find(
    (other) =>
      other.participant !== participant &&
      other.campaign.status === 'in_progress' &&
      ['not_started', 'in_progress'].includes(statusOf(other.participant.evaluations.get(me.id))),
  )
  return {
    form: {
      assessment: summary(campaign),
      user: { ...person(c, participant.userId), messenger: participant.userId !== me.id },
      questions: questions.map((question) => {
        const answer = evaluation.answers.get(question.id)
        return {
          ...question,
          // Portals leave out an empty value.
          value: answer?.value,
          dont_know: answer?.dontKnow ?? false,
          answered: isAnswered(question),
        }
      }),
      questionIndex: (open < 0 ? questions.length - 1 : open) + 1,
      submitted: evaluation.isSubmitted,
      valid: evaluation.isSubmitted,
      assessmentConfiguration: {
        scaleQuestionMinValue: 1,
        scaleQuestionMaxValue: 5,
        scaleLabels,
      },
    },
    started: evaluation.isStarted,
    startPageText: campaign.startPage,
    ...(next && {
      nextEvaluating: {
        user: { id: next.participant.userId },
        assessment: { id: next.campaign.id },
      },
    }),
  }
}

function findSurvey(c: Call) {
  const me = signedIn(c)
  const { campaign, participant } = findParticipant(c)
  const isTheirs = [participant.userId, participant.headId, ...participant.evaluators].includes(
    me.id,
  )
  return isTheirs ? { me, campaign, participant } : forbid(c)
}

feedback360.get(`${base}/assessment/:assessmentId/survey/:userId`, (c) => {
  const { me, campaign, participant } = findSurvey(c)
  return c.json(survey(c, campaign, participant, me))
})

feedback360.post(`${base}/assessment/:assessmentId/survey/:userId/start`, (c) => {
  const { me, participant } = findSurvey(c)
  const evaluation = participant.evaluations.get(me.id) ?? newEvaluation()
  participant.evaluations.set(me.id, { ...evaluation, isStarted: true })
  return c.json({ success: true })
})

/** Saves one answer or several. A request with all answers submits the survey. */
feedback360.post(`${base}/assessment/:assessmentId/survey/:userId`, async (c) => {
  const { me, campaign, participant } = findSurvey(c)
  if (campaign.status !== 'in_progress') {
    return refuse(c, 400, {
      ru: 'Оценка уже завершена, ответы больше не принимаются',
      en: 'The evaluation is over, answers are no longer taken',
      ky: 'Баалоо аяктады, жооптор мындан ары кабыл алынбайт',
      uz: 'Baholash yakunlangan, javoblar endi qabul qilinmaydi',
    })
  }
  const form = await readForm(c)
  const evaluation = participant.evaluations.get(me.id) ?? newEvaluation()
  let count = 0
  for (const { id, type } of questions) {
    const value = form.text(`answers[${id}][value]`)
    const dontKnow = form.text(`answers[${id}][dont_know]`) === 'true'
    if (!dontKnow && value === '') continue
    count += 1
    evaluation.answers.set(id, {
      value: dontKnow ? null : type === 'scale' ? Number(value) : value,
      dontKnow,
    })
  }
  evaluation.isStarted = true
  evaluation.isSubmitted ||= count === questions.length
  participant.evaluations.set(me.id, evaluation)
  return c.json(survey(c, campaign, participant, me))
})

/** Example results, the same at each request. They don't depend on the answers. */
function results(c: Call, { campaign, participant }: ReturnType<typeof findParticipant>) {
  const kinds = ['user', 'collegue', 'head', 'subordinate']
  const rate = (kind: number, question: number) =>
    Math.round(10 * (2.4 + (((participant.userId + 3) * 7 + kind * 5 + question * 3) % 25) / 10)) /
    10
  const mean = (numbers: number[]) =>
    Math.round((10 * numbers.reduce((sum, number) => sum + number, 0)) / numbers.length) / 10
  const valuesOf = (ids: number[]) =>
    kinds.map((type, kind) => ({ type, value: mean(ids.map((id) => rate(kind, id))) }))
  const totalOf = (ids: number[]) => mean(valuesOf(ids).map(({ value }) => value))

  let id = 0
  const scales = competencies.map(({ title, questions }) => {
    const ids = questions.map(() => ++id)
    return {
      title,
      totalValue: totalOf(ids),
      values: valuesOf(ids),
      questions: questions.map((text, i) => ({
        title: text,
        type: 'scale',
        totalValue: totalOf([ids[i]!]),
        values: valuesOf([ids[i]!]),
      })),
    }
  })
  const comments = {
    title: 'Своими словами',
    totalValue: null,
    values: [],
    questions: openQuestions.map((title, i) => ({
      title,
      type: 'open',
      answers:
        i === 0
          ? {
              collegue: [
                'Умеет объяснить сложное так, что новичок уходит работать, а не переспрашивать.',
                'Всегда на месте, когда в зале аврал.',
              ],
              head: ['Держит магазин в порядке и не боится просить о помощи.'],
            }
          : { collegue: ['Раньше предупреждать об изменениях в графике.'] },
    })),
  }
  const ids = Array.from({ length: id }, (_, i) => i + 1)
  const isOver = campaign.status === 'result' && participant.evaluations.size > 0
  return c.json({
    results: {
      assessment: summary(campaign),
      user: person(c, participant.userId),
      competencies: Object.fromEntries(
        [...scales, comments].map((competency, i) => [31 + i, competency]),
      ),
    },
    statistics: isOver ? { totalValue: totalOf(ids), values: valuesOf(ids) } : { totalValue: null },
    configuration: { scaleQuestionMinValue: 1, scaleQuestionMaxValue: 5 },
  })
}

feedback360.get(`${base}/assessment/:assessmentId/result`, (c) => results(c, findParticipant(c)))

feedback360.get(`${base}/team/:assessmentId/result/:userId`, (c) => {
  const found = findParticipant(c)
  return found.participant.headId === signedIn(c).id ? results(c, found) : forbid(c)
})

feedback360.get(`${base}/manage/assessment/:assessmentId/result/:userId`, (c) => {
  administrator(c)
  return results(c, findParticipant(c))
})

function evaluatorsForm(c: Call, { campaign, participant }: ReturnType<typeof findParticipant>) {
  const me = personOf(c, participant.userId)
  const withRefused = c.req.query('includeCancelled') === 'true'
  const evaluators = participant.evaluators
    .map((id) => ({ ...person(c, id), status: statusOf(participant.evaluations.get(id)) }))
    .filter(({ status }) => withRefused || status !== 'cancelled')
  const heads = [me.managerId, 7, 4].filter((id) => id !== null && id !== me.id) as number[]
  return {
    user: person(c, me.id),
    assessment: summary(campaign),
    evaluators: Object.fromEntries(evaluators.map((evaluator) => [evaluator.id, evaluator])),
    head: participant.headId ? person(c, participant.headId) : null,
    heads: [...new Set(heads)].map((id) => person(c, id)),
    minEvaluators: 2,
    maxEvaluators: campaign.maxEvaluators,
  }
}

async function saveEvaluators(c: Call, found: ReturnType<typeof findParticipant>) {
  const form = await readForm(c)
  const { participant, campaign } = found
  const ids: number[] = []
  for (let i = 0; form.text(`evaluators[${i}]`); i++)
    ids.push(Number(form.text(`evaluators[${i}]`)))
  if (ids.length < 2) {
    return refuse(c, 400, {
      ru: 'Выберите не меньше двух коллег',
      en: 'Select at least two colleagues',
      ky: 'Эң аз дегенде эки кесиптеш тандаңыз',
      uz: 'Kamida ikki nafar hamkasbni tanlang',
    })
  }
  participant.evaluators = ids
  participant.headId = Number(form.text('head')) || null
  const isOwn = participant.userId === signedIn(c).id
  if (campaign.status === 'in_progress') participant.stage = isOwn ? 'confirm' : 'rate'
  participant.hasChanged = true
  return c.json({ form: { ...evaluatorsForm(c, found), valid: true } })
}

/** The user's own list; with `headAction` an administrator gets any. */
function ownList(c: Call) {
  const me = signedIn(c)
  const found = findParticipant(c)
  const seesAll = me.isAdministrator && c.req.query('headAction') === 'true'
  return seesAll || found.participant.userId === me.id ? found : forbid(c)
}
function teamList(c: Call) {
  const found = findParticipant(c)
  return found.participant.headId === signedIn(c).id ? found : forbid(c)
}
const ownPath = '/api/v1/assessment/assessment/:assessmentId/evaluators/:userId'
const teamPath = `${base}/team/:assessmentId/evaluators/:userId`
feedback360.get(ownPath, (c) => c.json({ form: evaluatorsForm(c, ownList(c)) }))
feedback360.get(teamPath, (c) => c.json({ form: evaluatorsForm(c, teamList(c)) }))
feedback360.post(ownPath, (c) => saveEvaluators(c, ownList(c)))
feedback360.post(teamPath, (c) => saveEvaluators(c, teamList(c)))

feedback360.get(`${base}/assessment/:assessmentId/evaluators/:userId`, (c) => {
  signedIn(c)
  const term = (c.req.query('term') ?? '').toLowerCase()
  const excluded = [...(c.req.queries('exclude[]') ?? []), ...(c.req.queries('exclude') ?? [])]
  const found = c.var.world.people.filter(
    (person) =>
      !person.deleted &&
      String(person.id) !== c.req.param('userId') &&
      !excluded.includes(String(person.id)) &&
      fullName(person).toLowerCase().includes(term),
  )
  const items = found.slice(0, Number(c.req.query('limit')) || 15)
  return c.json({ items: items.map(({ id }) => person(c, id)) })
})

const isRated = ({ evaluations, userId }: Participant) =>
  Boolean(evaluations.get(userId)?.isSubmitted)

feedback360.get(`${base}/manage/assessment`, (c) => {
  administrator(c)
  const term = (c.req.query('term') ?? '').toLowerCase()
  const found = c.var.world.feedback360.campaigns.filter(({ title }) =>
    title.toLowerCase().includes(term),
  )
  return c.json({
    assessments: found.map((campaign) => ({
      ...summary(campaign),
      completedAssessmentCount: campaign.participants.filter(isRated).length,
      totalAssessmentCount: campaign.participants.length,
      mark: campaign.participants.some(({ hasChanged }) => hasChanged),
    })),
  })
})

feedback360.get(`${base}/manage/assessment/:assessmentId`, (c) => {
  administrator(c)
  const { campaign } = find(c)
  const { items, pagination } = paged(c, campaign.participants, 8)
  return c.json({
    assessment: {
      ...summary(campaign),
      users: items.map((participant) => ({
        ...person(c, participant.userId),
        status:
          participant.stage === 'rate'
            ? isRated(participant)
              ? 'rated'
              : 'rate_self'
            : participant.stage,
        mark: participant.hasChanged,
      })),
      pagination,
    },
  })
})

feedback360.get(`${base}/manage/assessment/:assessmentId/statistics`, (c) => {
  administrator(c)
  const { participants } = find(c).campaign
  const count = (stage: Stage) => participants.filter((person) => person.stage === stage).length
  const completedCount = participants.filter(isRated).length
  return c.json({
    statistics: {
      completedCount,
      totalCount: participants.length,
      inProgressCount: count('rate') - completedCount,
      chooseCount: count('choose'),
      confirmCount: count('confirm'),
    },
  })
})

feedback360.post(`${base}/manage/assessment/:assessmentId/clearMarks`, (c) => {
  administrator(c)
  const participant = find(c).campaign.participants.find(
    ({ userId }) => String(userId) === c.req.query('userId'),
  )
  if (participant) participant.hasChanged = false
  return c.json({ success: true })
})
