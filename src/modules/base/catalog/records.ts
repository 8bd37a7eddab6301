import { entityTable, type Id } from '@/core/store/entities'
import type { FileItem } from '@/ui/files/file'

export interface PortalImage {
  id: Id
  name: string
}

/** What one has to know to get prizes; text is HTML. */
export interface CatalogRules {
  rulesText?: string | null
  rulesFile?: FileItem | null
}

export interface CatalogPrize extends CatalogRules {
  id: Id
  /** HTML. */
  title: string
  price: number
  /** Left in stock. */
  quantity: number
  /** The portal lets this person order it. */
  cartAvailable: boolean
  image: PortalImage | null
  gallery: PortalImage[]
  category: { title?: string }
  /** HTML, like the next one. */
  characteristics: string
  text: string
  /** Read by its own call; lists tell neither text nor pictures. */
  isFullRecord: boolean
}

export const prizes = entityTable<CatalogPrize>('prizes', () => ({
  title: '',
  price: 0,
  quantity: 0,
  cartAvailable: false,
  image: null,
  gallery: [],
  category: {},
  characteristics: '',
  text: '',
  isFullRecord: false,
}))

export interface CatalogCartItem {
  /** The prize's. */
  id: Id
  title: string
  image: PortalImage | null
  price: number
  quantity: number
  cartQuantity: number
  /** False: the prize was withdrawn. */
  available: boolean
  cartAvailable: boolean
  /** Since it was put into the cart. */
  priceChanged?: boolean
  quantityChanged?: boolean
}

export interface CatalogCart {
  /** What the person has to spend. */
  score: number
  items: CatalogCartItem[]
  totalPrice: number
  /** It may be ordered as it is. */
  valid: boolean
}

interface CatalogOrderLine {
  id: Id
  title: string
  image: PortalImage | null
  quantity: number
  price: number
}

export interface CatalogOrder {
  id: Id
  status: string
  date?: string
  items: CatalogOrderLine[]
  totalPrice: number
  comment?: string
}

export const hasRules = (rules: CatalogRules | null | undefined) =>
  Boolean(rules?.rulesText || rules?.rulesFile)
