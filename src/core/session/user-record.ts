import { entityTable, type Id } from '@/core/store/entities'

/** A picture address, or the portal's record of a picture, initials and colour. */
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

/** A kind of posts that a person has published. */
export interface PostCategory {
  /** "pulse", "blogs", "news" or "community". */
  name: string
  title: string
}

/** A kind of posts that can be followed; the one named "all" stands for every other. */
export interface SubscribeCategory extends PostCategory {
  subscribed: boolean
}

interface Titled {
  title: string
}

/** What a company tells of its people besides the usual; `name` is the field's key. */
export type UserProfileField = { name: string; label: string } & (
  | { type: 'text' | 'string'; value?: string | null }
  /** UTC, as "2021-03-05 00:00:00". */
  | { type: 'date'; value?: string | null }
  | { type: 'city'; value?: Titled | null }
  | { type: 'department'; value?: Titled[] | null }
  | { type: 'user'; value?: { firstName: string; lastName: string } | null }
)

/** A person as the portal knows them. Further fields of the portal's record are kept as they come. */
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
  /** Null: no messenger button; false: a disabled one. */
  messenger: boolean | null
  status: UserStatus | null
  profileStatusField: boolean
  [field: string]: unknown
}

/** Everybody whom the app has seen. */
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
