import type { FunctionalComponent } from 'vue'

/** A component of its own for each row: one that fails to render leaves the others in place. */
export const ListRow: FunctionalComponent = (_props, { slots }) => slots.default?.()
