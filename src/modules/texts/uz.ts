import type { TextTree } from '@/core/texts/tree'

export default import.meta.glob<TextTree>('../*/*/texts/uz.json', {
  eager: true,
  import: 'default',
})
