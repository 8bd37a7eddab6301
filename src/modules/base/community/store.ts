import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { dropArrived, checkSavedInList } from '@/core/offline/check-saved-in-list'
import { hasSameWords } from '@/core/offline/same-words'
import { toArray, recordIn, withId } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'
import { useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import {
  emptyList,
  hasMoreAfter,
  putPage,
  type Page,
  type Paged,
  type Pagination,
} from '@/patterns/lists/paged'
import type { StoredFile } from '@/patterns/posts/stored-file'
import {
  communities,
  communityPosts,
  putCommunities,
  putCommunityPost,
  type CommunityPerson,
  type PortalCommunity,
  type PortalCommunityPost,
} from './community'
import { sentForm, type CommunityPostForm } from './form'

interface CommunityAnswer {
  community: PortalCommunity
  contentList: PortalCommunityPost[]
  isUserCommunityMember: boolean
  membersCount: number
  pagination?: Pagination
}

interface List<Item> {
  items: Item[]
  pagination: Pagination
}

/** The user's own posts, in which a new one comes first. */
async function fetchOwn(page: number) {
  const { data } = await portalHttpClient.get<List<PortalCommunityPost>>(
    portalPath`/api/v1/user/${useAuthStore().userId!}/posts/communityContent`,
    { params: { page, sort: 'date', direction: 'DESC' } },
  )
  return data
}
const isIn =
  (id: Id) =>
  ({ title, community }: PortalCommunityPost, post: Pick<CommunityPostForm, 'title'>) =>
    hasSameWords(title, post.title) && (!community || sameId(community.id, id))

async function fetchCommunity(id: Id, page: number) {
  const { data } = await portalHttpClient.get<CommunityAnswer>(
    portalPath`/api/v1/community/${id}`,
    {
      params: { page },
    },
  )
  return data
}

export const useCommunityStore = defineStore('community', {
  state: () => ({
    items: emptyList<Id>(),
    /** The posts of each community that was opened, by its id. */
    posts: {} as Record<string, Paged<Id>>,
  }),
  actions: {
    postsOf(id: Id): Paged<Id> {
      this.posts[String(id)] ??= emptyList()
      return this.posts[String(id)]!
    },
    /** For a new visit of the community, not after "back". */
    resetCommunityPosts(id: Id) {
      this.posts[String(id)] = emptyList()
    },

    async getCommunities(page = 1): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<List<PortalCommunity>>('/api/v1/community', {
        params: { page },
      })
      return putPage(putCommunities, data)
    },

    /** The community itself with a page of its posts. */
    async getCommunityById({ id, page = 1 }: { id: Id; page?: number }): Promise<Page<Id>> {
      const answer = await fetchCommunity(id, page)
      const { contentList, isUserCommunityMember, membersCount, pagination } = answer
      const community = withId({ ...answer.community }, id)
      putCommunities([{ ...community, isUserCommunityMember, membersCount }])
      // Other kinds, as events, have pages on the portal only.
      const posts = toArray(contentList).filter(({ type }) => type === 'record')
      if (page === 1) await dropArrived(`community/${id}/new`, fetchOwn, isIn(id))
      for (const post of posts) {
        putCommunityPost(
          { ...post, community: { id: community.id, title: community.title } },
          false,
        )
      }
      return { items: posts.map((post) => post.id), hasMore: hasMoreAfter(pagination) }
    },

    async getCommunityPostById({
      communityId,
      communityContentId,
    }: {
      communityId: Id
      communityContentId: Id
    }): Promise<PortalCommunityPost> {
      const { data } = await portalHttpClient.get<{ content: PortalCommunityPost }>(
        portalPath`/api/v1/community/${communityId}/record/${communityContentId}`,
      )
      const post = withId(data.content, communityContentId)
      putCommunityPost({ community: { id: communityId }, ...post }, true)
      return post
    },

    async getMembersById({
      id,
      page = 1,
    }: {
      id: Id
      page?: number
    }): Promise<Page<CommunityPerson>> {
      const { data } = await portalHttpClient.get<List<CommunityPerson>>(
        portalPath`/api/v1/community/${id}/members`,
        { params: { page, pageSize: 24 } },
      )
      return { items: toArray(data.items), hasMore: hasMoreAfter(data.pagination) }
    },

    /** Saves a post and returns its id. Without `postId` it is a new one. */
    async recordContentUpdate({
      id,
      postId,
      form,
    }: {
      id: Id
      postId?: Id
      form: CommunityPostForm
    }): Promise<Id> {
      const { data } = await portalHttpClient.post<{ content: PortalCommunityPost }>(
        postId
          ? portalPath`/api/v1/community/${id}/recordContentEdit/${postId}`
          : portalPath`/api/v1/community/${id}/recordContentCreate`,
        sentForm(form, communityPosts.get(postId)),
        {
          ifUnanswered: postId
            ? undefined
            : checkSavedInList({
                list: fetchOwn,
                isSame: (one) => isIn(id)(one, form),
                answer: async (one) => ({
                  content: await this.getCommunityPostById({
                    communityId: id,
                    communityContentId: one.id,
                  }),
                }),
                record: 'content',
                name: `community/${id}/new`,
              }),
        },
      )
      putCommunityPost({ community: { id }, ...data.content }, true)
      const content = recordIn(data.content)
      const list = this.posts[String(id)]
      const sentId = (content?.id ?? postId)!
      if (!postId && list && list.page > 0)
        list.items = [sentId, ...list.items.filter((one) => !sameId(one, sentId))]
      return sentId
    },

    async deleteRecord({ id, postId }: { id: Id; postId: Id }) {
      await portalHttpClient.post(portalPath`/api/v1/community/${id}/record/${postId}/delete`)
      // A restarted app has loaded it again.
      communityPosts.put({ id: postId, isDeleted: true })
    },

    async setVote({
      itemVote,
      ...ids
    }: {
      communityId: Id
      communityContentId: Id
      itemVote: number
    }) {
      await portalHttpClient.post(
        portalPath`/api/v1/community/${ids.communityId}/content/${ids.communityContentId}/vote`,
        toFormData({ vote: itemVote, ...ids }),
        { ifUnanswered: 'again' },
      )
    },

    /** Leaves a community, or joins it. */
    async communityToggle({ id, subscribed }: { id: Id; subscribed: boolean }) {
      const path = portalPath`/api/v1/community/${id}/${subscribed ? 'leave' : 'join'}`
      const find = async () => {
        await this.getCommunityById({ id })
        return communities.get(id)?.isUserCommunityMember === subscribed ? undefined : {}
      }
      const { data } = await portalHttpClient.post<{ pagination?: Pagination }>(path, undefined, {
        ifUnanswered: checkSaved(find, { isStep: true }),
      })
      communities.put({
        id,
        isUserCommunityMember: !subscribed,
        membersCount: data.pagination?.totalRecords,
      })
    },

    async uploadFile(file: File, options?: UploadOptions): Promise<StoredFile> {
      const kind = file.type.includes('image') ? 'uploadImage' : 'uploadFile'
      const address = `/api/v1/community/${kind}`
      return (await uploadForm<{ file: StoredFile }>(address, { file }, options)).file
    },
  },
})
