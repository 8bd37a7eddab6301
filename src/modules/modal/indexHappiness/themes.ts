import type { HappinessType } from './store'

/** The texts, pictures and colours of the two polls. */
export const themes: Record<HappinessType, { text: string; picture: string; background: string }> =
  {
    internal: {
      text: 'indexhappiness.store.internal_poll_text',
      picture: 'survey-inspires',
      background: 'linear-gradient(90deg, rgb(94 67 255), rgb(31 188 255))',
    },
    external: {
      text: 'indexhappiness.store.external_poll_text',
      picture: 'survey-improves',
      background: 'linear-gradient(90deg, rgb(167 15 161), rgb(197 31 255))',
    },
  }
