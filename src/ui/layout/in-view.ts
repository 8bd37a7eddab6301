import { nextTick } from 'vue'
import { scrollMotion } from '@/core/router/scroll'

const show = (element?: Element | null) =>
  element?.scrollIntoView({ block: 'nearest', behavior: scrollMotion() })

/**
 * Scrolls to what the user has just added. At the end of a list it would lie below the screen or under the
 * buttons at its foot.
 */
export async function showAdded(added: () => Element | null): Promise<void> {
  await nextTick()
  show(added())
}

/** For a button that adds to the list above it. */
export const showAbove = ({ currentTarget: button }: Event) =>
  showAdded(() => (button as Element).previousElementSibling)

/**
 * Keeps the row that the user has just tapped in view. Buttons that appear below a list with the first choice,
 * or a notice above it, make the scroll area lower: the tapped row would lie outside.
 */
let row: Element | null | undefined
/** The height of its scroll area before. */
let height = 0
/** The content fades out above the buttons. */
const fade = 24

const areas = new ResizeObserver(([{ target: area } = {} as ResizeObserverEntry]) => {
  const { bottom } = row!.getBoundingClientRect()
  const hidden = bottom - area.getBoundingClientRect().bottom
  const lost = height - area.clientHeight
  // If more is hidden, the user has scrolled the row away.
  const isCovered = lost > 0 && hidden > -fade && hidden <= lost
  if (isCovered && row!.clientHeight < area.clientHeight) show(row)
})

addEventListener(
  'click',
  ({ target }) => {
    areas.disconnect()
    if (!(target instanceof Element)) return
    row = target.closest('li') ?? target.closest('button, label')
    const area = row?.closest('ion-content, .qv-modal-container__content')
    if (!area) return
    height = area.clientHeight
    areas.observe(area)
  },
  true,
)
