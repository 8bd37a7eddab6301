import type { CatalogCartItem } from './records'

/** A line of the cart, with the totals after all pending changes. */
export interface CartLine {
  item: CatalogCartItem
  /** Number of pieces, including pending changes. */
  count: number
  score: number
  /** Price of the whole cart. */
  expectedPrice: number
}

const text = 'catalog.components.qv-catalog-cart-item'

/** The most important warning about the line. The last one is followed by the stock. */
export function cartWarning({ item, count }: CartLine): string | undefined {
  const warnings: [is: boolean | undefined, name: string][] = [
    [item.quantity === 0, 'no_quantity'],
    [item.priceChanged, 'price'],
    [count >= item.quantity && item.quantityChanged, 'quantity_changed'],
    [!item.available, 'deleted'],
    [item.quantity <= 10, 'quantity_left'],
  ]
  const name = warnings.find(([is]) => is)?.[1]
  return name && `${text}.warning_${name}`
}

/** Whether the user can't add one more piece, and why. */
export function addingLimit({ item, count, score, expectedPrice }: CartLine): {
  isReached: boolean
  reason?: string
} {
  const isGone = !item.available || item.quantity === 0
  const isStockReached = count >= item.quantity
  const isPriceReached = expectedPrice + item.price > score
  return {
    isReached: isGone || isStockReached || isPriceReached || !item.cartAvailable,
    reason: isGone
      ? undefined
      : isStockReached
        ? `${text}.tooltip_quantity_limit`
        : isPriceReached
          ? `${text}.tooltip_score`
          : undefined,
  }
}
