import type { TextTree } from '@/core/texts/tree'

export default import.meta.glob<TextTree>('../*/*/texts/ru.json', {
  eager: true,
  import: 'default',
})
