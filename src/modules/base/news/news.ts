import { entityTable } from '@/core/store/entities'
import { emptyArticle, type Article } from '@/patterns/articles/article'

export interface NewsRecord extends Article {
  summary: string
  /** Loaded by the article's own call. Lists have neither text nor likes. */
  isFullRecord: boolean
}

/** All loaded news. */
export const news = entityTable<NewsRecord>('news', () => ({
  ...emptyArticle(),
  summary: '',
  isFullRecord: false,
}))

/** Fields that lists shorten or leave out. Their full values aren't overwritten. */
const onlyInArticle = {
  text: undefined,
  wallpaper: undefined,
  author: undefined,
  gallery: undefined,
  files: undefined,
  tags: undefined,
}

export function putListedNews(records: readonly NewsRecord[]): void {
  news.put(
    records.map((item) => ({ ...item, ...(news.get(item.id)?.isFullRecord && onlyInArticle) })),
  )
}
