import { sendQuery } from '@/core/offline/send-query'
import { useSending } from '@/patterns/forms/use-sending'
import { useBrainbattleStore } from './store'

/**
 * From one view of the game to the next: one step at a time, and only once what it shows has come. A
 * refused step leaves the player where they are; a late one doesn't call them back from elsewhere.
 */
export function useSteps() {
  const store = useBrainbattleStore()
  const { isSending: isBusy, send } = useSending()

  async function step(load: () => Promise<unknown>, show: () => void) {
    const { componentKey } = store
    if ((await send(load)) && store.componentKey === componentKey) show()
  }

  /** To the theme of the next round or to the next question, as the portal says. */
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
