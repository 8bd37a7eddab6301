import { portalModule } from './http'

/** The loyalty programme. */
export interface LoyaltyWorld {}

export function exampleLoyalty(): LoyaltyWorld {
  return {}
}

export const loyalty = portalModule()
