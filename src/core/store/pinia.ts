import { createPinia } from 'pinia'
import { actionNames } from './actions'
import { lifetime } from './lifetime'
import { persistence } from './persistence'

export const pinia = createPinia()
pinia.use(persistence)
pinia.use(lifetime)
pinia.use(actionNames)
