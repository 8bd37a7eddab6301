import { defineAsyncComponent, type AsyncComponentLoader, type Component } from 'vue'

/**
 * A part whose code comes when it is first shown. What a bad network has lost is asked for until it
 * is there: by itself such a part would stay away until the next start. Where others wait for it, the
 * number of tries has an end.
 */
export function latePart<Part extends Component>(
  loader: AsyncComponentLoader<Part>,
  atMost = Infinity,
): Part {
  return defineAsyncComponent({
    loader,
    onError: (_error, retry, fail, tries) =>
      tries < atMost ? setTimeout(retry, tries * 1000) : fail(),
  })
}

/** Asks for a late part's code; once it has come, the part is drawn with what is around it. */
export async function partIsThere(part: Component): Promise<void> {
  await (part as { __asyncLoader?: () => Promise<unknown> }).__asyncLoader?.()
}
