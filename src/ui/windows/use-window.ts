import { computed, onBeforeUnmount, onMounted, provide, ref, watch, type Ref } from 'vue'
import { forced, modalKey, type CloseGuard, type CloseModal } from './modal'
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
  const isThere = ref(false)
  /** Opened again while it was closing. */
  let isComingBack = false
  let answer: unknown
  let settle = () => {}

  const { enter, leave, isTop, place } = useLayer(element, {
    close: (isLedAway) => closeModal(undefined, { closeByButton: false, isLedAway }),
    ignoresBack: () => props().checkBeforeClose !== undefined && !props().asksOnBack,
  })

  function show() {
    isComingBack = isThere.value && !isShown.value
    if (isThere.value) return
    enter()
    isThere.value = true
    isShown.value = true
    emit('update:open', true)
  }

  const closeModal: CloseModal = async (result, options = { closeByButton: true }) => {
    const { checkBeforeClose: guard } = props()
    if (!isShown.value || (guard && guard(options) !== true)) return
    // Used as a click handler, it gets the event instead of an answer.
    dismiss(options.isLedAway ? forced : result instanceof Event ? undefined : result)
    await new Promise<void>((resolve) => {
      settle = resolve
    })
  }

  /** The user leaves the window without pressing one of its buttons. */
  function leaveIt() {
    return closeModal(undefined, { closeByButton: false })
  }

  function dismiss(result: unknown) {
    answer = result
    isShown.value = false
    leave()
    emit('beforeClosed', answer)
  }

  function gone() {
    if (!isThere.value) return
    isThere.value = false
    emit('update:open', false)
    emit('closed', answer)
    settle()
    if (isComingBack && props().open) show()
  }

  onMounted(() => {
    watch(
      () => props().open,
      (isWanted) => (isWanted ? show() : leaveIt()),
      { immediate: true },
    )
  })
  onBeforeUnmount(() => {
    if (isShown.value) dismiss(forced)
    gone()
  })
  provide(modalKey, { close: closeModal, isOpen: computed(() => isShown.value) })

  return { isShown, isThere, isTop, place, closeModal, leaveIt, gone }
}
