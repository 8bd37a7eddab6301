import { sendQuery } from '@/core/offline/send-query'
import { useSending } from '@/patterns/forms/use-sending'
import { useBrainbattleStore } from './store'

/**
 * Leads from one view of the game to the next once its data are loaded. If loading fails, or the user has
 * opened another view meanwhile, the view doesn't change.
 */
export function useSteps() {
  const store = useBrainbattleStore()
  const { isSending: isBusy, send } = useSending()

  async function step(load: () => Promise<unknown>, show: () => void) {
    const { componentKey } = store
    if ((await send(load)) && store.componentKey === componentKey) show()
  }

  /** Opens the choice of a theme or the next question, depending on the game's status. */
  function play(status: string) {
    const id = store.sessionId!
    return status === 'theme_selecting'
      ? step(
          () => sendQuery('get', store.getThemesPhase, id),
          () => store.setActiveComponent('ThemeView'),
        )
      : step(
          () => sendQuery('get', store.getQuestionPhase, id),
          () => store.setActiveComponent('AnswerView'),
        )
  }

  return { isBusy, send, step, play }
}
