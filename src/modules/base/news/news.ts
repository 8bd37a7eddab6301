import { entityTable } from '@/core/store/entities'
import { emptyArticle, type Article } from '@/patterns/articles/article'

export interface NewsRecord extends Article {
  summary: string
  /** Read from the article's own call; lists tell neither its text nor its likes. */
  isFullRecord: boolean
}

/** Every piece of news that the app has seen. */
export const news = entityTable<NewsRecord>('news', () => ({
  ...emptyArticle(),
  summary: '',
  isFullRecord: false,
}))

/** What a list shortens or leaves empty stays as the article's own call has told it. */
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
