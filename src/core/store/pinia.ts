import { createPinia } from 'pinia'
import { reportFault } from '@/core/failure'
import { actionNames } from './actions'
import { lifetime } from './lifetime'
import { persistence } from './persistence'

export const pinia = createPinia()
pinia.use(persistence)
pinia.use(lifetime)
pinia.use(actionNames)
// Callers may ignore a failed action; a fault of our own still shows.
pinia.use(({ store }) => void store.$onAction(({ onError }) => onError(reportFault), true))
