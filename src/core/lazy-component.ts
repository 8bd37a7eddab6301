import { defineAsyncComponent, defineComponent, watch } from 'vue'
import type { AsyncComponentLoader, Component, ComponentPublicInstance } from 'vue'
import { showError } from '@/core/portal/show-error'
import { ChunkLoadError } from '@/core/reload'

/**
 * A part whose code comes when it is first shown. What a bad network has lost is asked for until it
 * is there: by itself such a part would stay away until the next start. Where others wait for it, the
 * number of tries has an end.
 */
export function lazyComponent<Part extends Component>(
  loader: AsyncComponentLoader<Part>,
  atMost = Infinity,
): Part {
  return defineAsyncComponent({
    loader,
    onError: (error, retry, fail, tries) =>
      tries < atMost && !(error instanceof ChunkLoadError)
        ? setTimeout(retry, tries * 1000)
        : fail(),
    errorComponent: MissingPart,
  })
}

/** A window whose code needs a new start closes again, so that the next tap is answered, too. */
const MissingPart = defineComponent({
  props: { open: Boolean, error: Error },
  emits: ['update:open', 'closed'],
  setup(props, { emit }) {
    watch(
      () => props.open,
      (isWanted) => {
        if (!isWanted) return
        showError(props.error)
        emit('update:open', false)
        emit('closed')
      },
      { immediate: true },
    )
    return () => null
  },
})

/** Whether it is a late part that fails, and not what stands in it: nobody has tapped for it. */
export const isLazyComponent = (part: ComponentPublicInstance | null) =>
  '__asyncLoader' in (part?.$options ?? {})

/** Asks for a late part's code; once it has come, the part is drawn with what is around it. */
export async function preloadComponent(part: Component): Promise<void> {
  await (part as { __asyncLoader?: () => Promise<unknown> }).__asyncLoader?.()
}

/** Asks for code that nobody has tapped for until it is there, or a new start has to bring it. */
export async function importWithRetry(load: () => Promise<unknown>, tries = 1): Promise<void> {
  try {
    await load()
  } catch (error) {
    if (error instanceof ChunkLoadError) throw error
    setTimeout(importWithRetry, tries * 1000, load, tries + 1)
  }
}
