/** Pictures that were pasted into a text and are on their way; each tells whether it has arrived. */
const running = new Set<Promise<boolean>>()

export function followPicture(upload: Promise<unknown>): void {
  const arrival = upload.then(
    () => true,
    () => false,
  )
  running.add(arrival)
  void arrival.then(() => running.delete(arrival))
}

/**
 * For whoever sends a text: false when one of its pictures was lost, which the writer has been told, or
 * when the text's own field has gone before they came.
 */
export async function pastedPictures(isOpen = () => true): Promise<boolean> {
  if (running.size === 0) return true
  const arrivals = await Promise.all(running)
  // The engine writes their addresses into the text by then.
  await new Promise((resolve) => setTimeout(resolve, 50))
  return isOpen() && !arrivals.includes(false)
}
