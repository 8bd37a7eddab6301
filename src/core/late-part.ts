import { defineAsyncComponent, type AsyncComponentLoader, type Component } from 'vue'

/**
 * A part whose code comes when it is first shown. What a bad network has lost is asked for until it
 * is there: by itself such a part would stay away until the next start.
 */
export function latePart<Part extends Component>(loader: AsyncComponentLoader<Part>): Part {
  return defineAsyncComponent({
    loader,
    onError: (_error, retry, _fail, tries) => setTimeout(retry, tries * 1000),
  })
}
