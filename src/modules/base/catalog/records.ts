import { entityTable, type Id } from '@/core/store/entities'
import type { FileItem } from '@/ui/files/file'

export interface PortalImage {
  id: Id
  name: string
}

/** The rules of the catalogue, as HTML and a file. */
export interface CatalogRules {
  rulesText?: string | null
  rulesFile?: FileItem | null
}

export interface CatalogPrize extends CatalogRules {
  id: Id
  /** HTML. */
  title: string
  price: number
  /** Pieces in stock. */
  quantity: number
  /** The user may order it. */
  cartAvailable: boolean
  image: PortalImage | null
  gallery: PortalImage[]
  category: { title?: string }
  /** HTML, as the next one. */
  characteristics: string
  text: string
  /** Loaded by its own call. Lists have neither text nor pictures. */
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
  /** Id of the prize. */
  id: Id
  title: string
  image: PortalImage | null
  price: number
  quantity: number
  cartQuantity: number
  /** False: no longer sold. */
  available: boolean
  cartAvailable: boolean
  /** Changed since it was put into the cart. */
  priceChanged?: boolean
  quantityChanged?: boolean
}

export interface CatalogCart {
  /** The user's points. */
  score: number
  items: CatalogCartItem[]
  totalPrice: number
  /** It can be ordered. */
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
