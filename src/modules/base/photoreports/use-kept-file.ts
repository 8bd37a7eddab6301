import { shallowRef } from 'vue'
import { forgetFile, keepFile, keptFiles } from '@/core/drafts/files'

/** One chosen file that isn't sent before its author confirms it; until then the phone keeps it. */
export function useKeptFile(draft: string) {
  const file = shallowRef<File>()
  let isChosen = false
  void keptFiles(draft).then((kept) => {
    if (!isChosen) file.value = kept.at(-1)?.file
  })

  return {
    file,
    async choose(chosen: File | undefined) {
      isChosen = true
      const former = await keptFiles(draft)
      if (chosen) await keepFile(draft, chosen)
      // What is seen is there again if the app ends now.
      file.value = chosen
      for (const { key } of former) void forgetFile(key)
    },
  }
}
