import { computed, onBeforeUnmount, onMounted, provide, ref, watch, type Ref } from 'vue'
import { closedByForce, modalKey, type CloseGuard, type CloseModal } from './modal'
import { useLayer } from './use-layer'

interface Emit {
  (event: 'update:open', open: boolean): void
  (event: 'beforeClosed', answer: unknown): void
  (event: 'closed', answer: unknown): void
}

/** Opens and closes a window. */
export function useWindow(
  element: Readonly<Ref<HTMLElement | null>>,
  props: () => { open: boolean; checkBeforeClose?: CloseGuard; asksOnBack?: boolean },
  emit: Emit,
) {
  const isShown = ref(false)
  /** From the start of opening until the end of closing. */
  const isRendered = ref(false)
  /** The parent opened it again while it was closing. */
  let isReopened = false
  let answer: unknown
  let settle = () => {}

  const { enter, leave, isTop, place } = useLayer(element, {
    close: (isNavigation) => closeModal(undefined, { closeByButton: false, isNavigation }),
    ignoresBack: () => props().checkBeforeClose !== undefined && !props().asksOnBack,
  })

  function show() {
    isReopened = isRendered.value && !isShown.value
    if (isRendered.value) return
    enter()
    isRendered.value = true
    isShown.value = true
    emit('update:open', true)
  }

  const closeModal: CloseModal = async (result, options = { closeByButton: true }) => {
    const { checkBeforeClose: guard } = props()
    if (!isShown.value || (guard && guard(options) !== true)) return
    // Used as a click handler, it gets the event instead of an answer.
    dismiss(options.isNavigation ? closedByForce : result instanceof Event ? undefined : result)
    await new Promise<void>((resolve) => {
      settle = resolve
    })
  }

  /** Closes the window without an answer: by a tap beside it or by its parent. */
  function cancel() {
    return closeModal(undefined, { closeByButton: false })
  }

  function dismiss(result: unknown) {
    answer = result
    isShown.value = false
    leave()
    emit('beforeClosed', answer)
  }

  function finishClosing() {
    if (!isRendered.value) return
    isRendered.value = false
    emit('update:open', false)
    emit('closed', answer)
    settle()
    if (isReopened && props().open) show()
  }

  onMounted(() => {
    watch(
      () => props().open,
      (isWanted) => (isWanted ? show() : cancel()),
      { immediate: true },
    )
  })
  onBeforeUnmount(() => {
    if (isShown.value) dismiss(closedByForce)
    finishClosing()
  })
  provide(modalKey, { close: closeModal, isOpen: computed(() => isShown.value) })

  return { isShown, isRendered, isTop, place, closeModal, cancel, finishClosing }
}
