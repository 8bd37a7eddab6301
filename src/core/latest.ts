/**
 * Of several loads for one place only the newest counts: an answer to an older tab, filter or search
 * text is dropped. `start()` begins a load and gives the question whether it is still the newest.
 */
export function latest() {
  let newest = 0
  return {
    start(): () => boolean {
      const mine = ++newest
      return () => mine === newest
    },
    /** Whatever is on its way no longer counts. */
    drop(): void {
      newest += 1
    },
  }
}
