import { whenReleased } from '@/core/phone/taps'
import { toArray, unwrap } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { CanceledError, portalHttpClient, portalPath } from '@/core/portal/http'
import { currentSession } from '@/core/session/end-session'
import type { Id } from '@/core/store/entities'
import type { CommentsSummary } from '@/patterns/comments/comments'
import type { Votes } from '@/patterns/likes/votes'
import type { PostAuthor } from '@/patterns/posts/author'
import type { FileItem } from '@/ui/files/file'

export interface DashboardBanner {
  id: Id
  image: string
  title?: string
  /** Only shown in the desktop build. */
  text?: string
  textColor?: string | null
  /** Darkens the picture under the text. */
  blackout?: boolean
  linkUrl?: string
  /** Accessible name of a picture without a title. */
  linkTitle?: string
}

export interface DashboardCategory {
  id: string
  title: string
  new?: boolean
}

export interface DashboardPost {
  id: Id
  type: string
  url: string
  title?: string
  summary?: string
  publicationDate: string
  author: PostAuthor
  community?: { id: Id; title: string }
  data?: {
    pinned?: boolean
    images?: { id: Id; preview: string }[]
    videos?: string[]
    files?: FileItem[]
  }
  votes?: Votes
  counters?: { votes?: Votes; comments?: CommentsSummary; views?: { views: number } }
}

export interface DashboardComment {
  id: Id
  new?: boolean
  /** Kind of the commented item, as "news/news". */
  model: string
  target: Id
  url: string
  author: PostAuthor
  publicationDate: string
  text?: string
  files?: FileItem[]
  votes: Votes
}

export interface DashboardStudyItem {
  id: Id
  type: string
  review?: boolean
  score?: number
  status?: string
  percent?: number
  deadline?: number | string
  expired?: boolean
  title: string
  new?: boolean
  timeAvailableFrom?: number
  timeAvailableTo?: number
  preview_image?: string
  url: string
}

/** The tabs of a widget, and the cards of the active one. */
export interface Tabbed<Item> {
  categories: DashboardCategory[]
  items: Item[]
}

/** Empty parts may be an empty record or list. */
export interface DashboardData {
  widgets?: string[]
  banners?: { banners?: DashboardBanner[] } | null
  post?: Partial<Tabbed<DashboardPost>> | null
  comments?: unknown
  study?: Partial<Tabbed<DashboardStudyItem>> | null
  [widget: string]: unknown
}

/** Waits until no finger is on the screen, as the page may move when the answer arrives. */
async function get<T>(address: string, params?: object): Promise<T> {
  const session = currentSession()
  const response = await portalHttpClient.get<{ data?: T } | T>(address, { params })
  await whenReleased()
  if (session !== currentSession()) throw new CanceledError('The session is over')
  return unwrap(response.data)
}

type Posts = Partial<Tabbed<DashboardPost>>

/** The author may be missing, as for people who have left the company. */
const readPosts = (posts: Posts): Posts => ({
  ...posts,
  items: toArray(posts.items, { author: {} }).map((post) => ({
    ...post,
    votes: post.counters?.votes,
  })),
})

export async function getDashboard(): Promise<DashboardData> {
  const data = await get<DashboardData>('/api/v1/dashboard_new', { pageSizeType: 'mobile' })
  return { ...data, post: data.post && readPosts(data.post) }
}

export const getPosts = async (category: string) =>
  readPosts(await get<Posts>(portalPath`/api/v1/dashboard/post/${category}`))

export async function getComments(category: string): Promise<Partial<Tabbed<DashboardComment>>> {
  const { categories, comments } = await get<{
    categories?: DashboardCategory[]
    comments?: DashboardComment[]
  }>(portalPath`/api/v1/dashboard/comments/${category}`)
  // The tab of all comments has no id.
  return {
    categories: categories?.map((tab) => ({ ...tab, id: tab.id ?? '' })),
    items: toArray(comments, { author: {} }),
  }
}

export const getStudy = (category: string) =>
  get<Partial<Tabbed<DashboardStudyItem>>>(portalPath`/api/v1/dashboard/study/${category}`)

interface Community {
  id: Id
  isUserCommunityMember: boolean
  hasBeenViewedContent: boolean
}

export async function getCommunities(): Promise<Community[]> {
  return toArray((await get<{ items?: Community[] }>('/api/v1/community')).items)
}

export async function sendVote({ model, id, vote }: Omit<Votes, 'count'>) {
  const response = await portalHttpClient.post<{ data: Votes } | Votes>(
    '/api/v1/vote',
    toFormData({ model, id, vote }),
    { ifUnanswered: 'again' },
  )
  return unwrap(response.data)
}
