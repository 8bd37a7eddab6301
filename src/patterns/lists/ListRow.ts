import type { FunctionalComponent } from 'vue'

/** Drawn by itself, so that a row that can't be drawn leaves all others standing. */
export const ListRow: FunctionalComponent = (_props, { slots }) => slots.default?.()
