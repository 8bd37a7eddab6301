import { createPinia } from 'pinia'
import { reportFault } from '@/core/failure'
import { actionNames } from './actions'
import { lifetime } from './lifetime'
import { persistence } from './persistence'

export const pinia = createPinia()
pinia.use(persistence)
pinia.use(lifetime)
pinia.use(actionNames)
// Many can do without what an action brings, but not without its faults being seen.
pinia.use(({ store }) => void store.$onAction(({ onError }) => onError(reportFault), true))
