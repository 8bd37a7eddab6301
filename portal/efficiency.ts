import { inOwnOrder, portalModule, readForm, refuse, signedIn, type Call } from './http'
import type { Person } from './people'

interface SavedPeriod {
  id: number
  periodStart: number
  periodEnd: number
}

/** Saved periods by person id. */
export type EfficiencyWorld = Map<number, SavedPeriod[]>

const day = 86_400

export function exampleEfficiency(people: Person[]): EfficiencyWorld {
  const today = Math.floor(Date.now() / 1000)
  const periods = [
    { id: 1, periodStart: today - 60 * day, periodEnd: today - 30 * day },
    { id: 2, periodStart: today - 30 * day, periodEnd: today },
  ]
  return new Map(people.map(({ id }) => [id, periods.slice()]))
}

const indicators = [
  { id: 1, title: 'Выручка магазина', value: 1_840_000, plan: 2_000_000, unit: 'ruble' },
  { id: 2, title: 'Среднее время обслуживания', value: 125, plan: 120, unit: 'second' },
  { id: 3, title: 'Доля чеков с подарочной упаковкой', value: 34, plan: 30, unit: 'percent' },
  { id: 4, title: 'Баллы за обучение', value: 21, plan: 40, unit: 'score' },
  { id: 5, title: 'Отработано сверх графика', value: 6, plan: 8, unit: 'hour' },
]
/** The share of a year's values that a period contains. */
const shares: Record<string, number> = { week: 0.02, month: 0.08, year: 1 }

export const efficiency = portalModule()

function ownPeriods(c: Call): SavedPeriod[] {
  const me = signedIn(c)
  if (String(me.id) !== c.req.param('userId')) {
    refuse(c, 403, {
      ru: 'Показатели видит только их владелец',
      en: 'Only their owner sees these figures',
      ky: 'Көрсөткүчтөрдү ээси гана көрөт',
      uz: 'Ko‘rsatkichlarni faqat egasi ko‘radi',
    })
  }
  const { efficiency } = c.var.world
  if (!efficiency.has(me.id)) efficiency.set(me.id, [])
  return efficiency.get(me.id)!
}

efficiency.get('/api/v1/user/:userId/efficiency/:period?', (c) => {
  const periods = ownPeriods(c)
  const period = c.req.param('period') ?? 'month'
  const share = shares[period] ?? 0.25
  // No values from before the company used the portal.
  const isEmpty = /-\d\d\.\d\d\.20[01]\d$/.test(period)
  const read = Math.floor(Date.now() / 1000) - day
  const items = indicators.map((indicator) => ({
    ...indicator,
    ...(indicator.unit === 'ruble' && {
      value: Math.round(indicator.value * 12 * share),
      plan: Math.round(indicator.plan * 12 * share),
    }),
    date: indicator.id === 5 ? 0 : read,
  }))
  return c.json({
    indicators: isEmpty ? [] : inOwnOrder(c, items),
    periods: inOwnOrder(c, periods),
  })
})

efficiency.post('/api/v1/user/:userId/efficiency/periods/:id?/:action?', async (c) => {
  const periods = ownPeriods(c)
  const id = Number(c.req.param('id'))
  const place = periods.findIndex((period) => period.id === id)
  if (c.req.param('action') === 'delete') {
    if (place >= 0) periods.splice(place, 1)
    return c.json({ periods: inOwnOrder(c, periods) })
  }
  const [start, end] = (await readForm(c)).text('period').split('-').map(toSeconds)
  if (!start || !end) {
    return refuse(c, 400, {
      ru: 'Укажите начало и конец периода',
      en: 'Name the beginning and the end of the period',
      ky: 'Мезгилдин башын жана аягын көрсөтүңүз',
      uz: 'Davr boshi va oxirini ko‘rsating',
    })
  }
  const newest = Math.max(0, ...periods.map((period) => period.id))
  const saved = { id: place >= 0 ? id : newest + 1, periodStart: start, periodEnd: end }
  if (place >= 0) periods[place] = saved
  else periods.push(saved)
  return c.json({ periods: inOwnOrder(c, periods) })
})

function toSeconds(text: string): number {
  const [date, month, year] = text.split('.').map(Number)
  return new Date(year!, month! - 1, date).getTime() / 1000
}
