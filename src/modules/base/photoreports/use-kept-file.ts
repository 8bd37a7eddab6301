import { shallowRef } from 'vue'
import { forgetFile, keepFile, keptFiles } from '@/core/drafts/files'

/** A chosen file that is kept on the phone until the user confirms it. */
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
      const previous = await keptFiles(draft)
      if (chosen) await keepFile(draft, chosen)
      // Shown only once it is saved, so that a restart never loses a visible file.
      file.value = chosen
      for (const { key } of previous) void forgetFile(key)
    },
  }
}
