import { defineAsyncComponent, defineComponent, watch } from 'vue'
import type { AsyncComponentLoader, Component, ComponentPublicInstance } from 'vue'
import { showError } from '@/core/portal/show-error'
import { ChunkLoadError } from '@/core/reload'

/**
 * A component whose code loads when it is first shown. On a bad network it is requested again until it has
 * loaded, or `maxTries` times where something waits for it.
 */
export function lazyComponent<Part extends Component>(
  loader: AsyncComponentLoader<Part>,
  maxTries = Infinity,
): Part {
  return defineAsyncComponent({
    loader,
    onError: (error, retry, fail, tries) =>
      tries < maxTries && !(error instanceof ChunkLoadError)
        ? setTimeout(retry, tries * 1000)
        : fail(),
    errorComponent: MissingComponent,
  })
}

/** Replaces a window whose code can't load: shows the error and closes, so that the user can tap again. */
const MissingComponent = defineComponent({
  props: { open: Boolean, error: Error },
  emits: ['update:open', 'closed'],
  setup(props, { emit }) {
    watch(
      () => props.open,
      (isOpen) => {
        if (!isOpen) return
        showError(props.error)
        emit('update:open', false)
        emit('closed')
      },
      { immediate: true },
    )
    return () => null
  },
})

/** Whether an instance is the wrapper of a `lazyComponent`, whose errors are those of loading its code. */
export const isLazyComponent = (instance: ComponentPublicInstance | null) =>
  '__asyncLoader' in (instance?.$options ?? {})

/** Loads the code of a `lazyComponent`, so that it renders together with what is around it. */
export async function preloadComponent(component: Component): Promise<void> {
  await (component as { __asyncLoader?: () => Promise<unknown> }).__asyncLoader?.()
}

/** Loads code in the background and repeats it after errors, except those that need a reload. */
export async function importWithRetry(load: () => Promise<unknown>, tries = 1): Promise<void> {
  try {
    await load()
  } catch (error) {
    if (error instanceof ChunkLoadError) throw error
    setTimeout(importWithRetry, tries * 1000, load, tries + 1)
  }
}
