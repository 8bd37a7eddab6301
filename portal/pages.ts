import { portalModule } from './http'

/** The portal's own pages, which the in-app browser opens. */
export const pages = portalModule()
