import type { FullConfig, Reporter, Suite } from '@playwright/test/reporter'

/** Names the journeys that passed only at the second go: to be mended next, though nothing failed. */
export default class UnsteadyJourneys implements Reporter {
  private journeys?: Suite

  onBegin(_config: FullConfig, journeys: Suite) {
    this.journeys = journeys
  }

  onEnd() {
    const unsteady = this.journeys?.allTests().filter((test) => test.outcome() === 'flaky') ?? []
    if (unsteady.length === 0) return
    const names = unsteady.map(({ title, location }) => {
      const file = location.file.split(/[\\/]/).at(-1)
      return `  ${file}:${location.line} ${title}`
    })
    console.log(`\nUnsteady, passed at the second go only:\n${names.join('\n')}`)
  }
}
