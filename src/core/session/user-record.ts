import { entityTable, type Id } from '@/core/store/entities'

/** An address, or a record with a picture or with initials and a colour. */
export type UserAvatar =
  | string
  | { image?: string; text?: string; color?: string; online?: boolean }
  | null

export interface UserStatus {
  id: Id
  text: string
  /** Absolute address of a small picture. */
  emoji: string
  isRequired?: boolean
}

interface UserRating {
  id: string
  title?: string
  place: number | null
  score: number
}

export interface UserBadge {
  title: string
  description: string
  image: string
  color?: string
}

/** A kind of posts that the user has published. */
export interface PostCategory {
  /** "pulse", "blogs", "news" or "community". */
  name: string
  title: string
}

/** A kind of posts that can be followed; "all" means every kind. */
export interface SubscribeCategory extends PostCategory {
  subscribed: boolean
}

interface Titled {
  title: string
}

/** A profile field that the company has added. */
export type UserProfileField = { name: string; label: string } & (
  | { type: 'text' | 'string'; value?: string | null }
  /** UTC, as "2021-03-05 00:00:00". */
  | { type: 'date'; value?: string | null }
  | { type: 'city'; value?: Titled | null }
  | { type: 'department'; value?: Titled[] | null }
  | { type: 'user'; value?: { firstName: string; lastName: string } | null }
)

/** A user of the portal. Other fields of the portal's record are kept unchanged. */
export interface User {
  id: Id | null
  permissions: string[]
  deleted: boolean
  firstName: string
  lastName: string
  email: string
  avatar: UserAvatar
  wallpaper: string
  rating: UserRating[]
  badges: UserBadge[]
  fields: UserProfileField[]
  socialFb: string
  socialOk: string
  socialVk: string
  socialIg: string
  socialWa: string
  socialTg: string
  socialSk: string
  socialTw: string
  subscribersCount: number
  postCategories: PostCategory[] | null
  subscribeCategories: SubscribeCategory[] | null
  /** Null hides the messenger button, false disables it. */
  messenger: boolean | null
  status: UserStatus | null
  profileStatusField: boolean
  [field: string]: unknown
}

/** All users that the app has loaded. */
export const users = entityTable<User>(
  'users',
  () => ({
    permissions: [],
    deleted: false,
    firstName: '',
    lastName: '',
    email: '',
    avatar: '',
    wallpaper: '',
    rating: [],
    badges: [],
    fields: [],
    socialFb: '',
    socialOk: '',
    socialVk: '',
    socialIg: '',
    socialWa: '',
    socialTg: '',
    socialSk: '',
    socialTw: '',
    subscribersCount: 0,
    postCategories: null,
    subscribeCategories: null,
    messenger: null,
    status: null,
    profileStatusField: false,
  }),
  { keepsMissing: true },
)
