import type { HappinessType } from './store'

/** What tells the two polls apart. */
export const looks: Record<HappinessType, { text: string; picture: string; ground: string }> = {
  internal: {
    text: 'indexhappiness.store.internal_poll_text',
    picture: 'survey-inspires',
    ground: 'linear-gradient(90deg, rgb(94 67 255), rgb(31 188 255))',
  },
  external: {
    text: 'indexhappiness.store.external_poll_text',
    picture: 'survey-improves',
    ground: 'linear-gradient(90deg, rgb(167 15 161), rgb(197 31 255))',
  },
}
