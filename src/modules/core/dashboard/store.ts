import { defineStore } from 'pinia'
import { tellModules } from '@/core/modules/registry'
import { useUsersStore } from '@/core/session/users'
import { latest } from '@/core/latest'
import {
  getComments,
  getCommunities,
  getDashboard,
  getPosts,
  getStudy,
  sendVote,
  type DashboardBanner,
  type DashboardCategory,
  type DashboardComment,
  type DashboardPost,
  type DashboardStudyItem,
  type Tabbed,
  type VoteCounter,
} from './api'
import { orderCommunityPosts, splitWidgets } from './places'

/** A widget with tabs, as it is shown. */
export interface TabbedWidget<Item> extends Tabbed<Item> {
  active: string | null
}

const nothing = <Item>(): TabbedWidget<Item> => ({ categories: [], items: [], active: null })
const still = () => ({ post: false, comments: false, study: false })
type Widget = keyof ReturnType<typeof still>

const newest = { post: latest(), comments: latest(), study: latest() }

export const useDashboardStore = defineStore('dashboard', {
  persist: true,
  volatile: ['isLoading', 'loading'],
  state: () => ({
    /** No answer has ever come: there is nothing to show. */
    emptyAllData: true,
    isLoading: false,
    loading: still(),
    widgets: [] as string[],
    tiles: [] as string[],
    banners: [] as DashboardBanner[],
    post: nothing<DashboardPost>(),
    comments: nothing<DashboardComment>(),
    study: nothing<DashboardStudyItem>(),
    /** Something new in a community of the person's own. */
    hasNewInCommunities: false,
    /** What other modules' widgets show, by the portal's names. */
    data: {} as Record<string, unknown>,
  }),
  getters: {
    postCategories: (state): DashboardCategory[] =>
      state.post.categories.map((category) =>
        category.id === 'community' ? { ...category, new: state.hasNewInCommunities } : category,
      ),
  },
  actions: {
    async getData() {
      this.isLoading = true
      try {
        const answer = await getDashboard()
        const { widgets, banners, post, comments, study, ...others } = answer
        if (widgets) this.$patch(splitWidgets(widgets))
        if (banners) this.banners = banners.banners
        if (study) this.study = { ...study, active: study.categories[0]?.id ?? null }
        for (const [name, value] of Object.entries(others)) if (value) this.data[name] = value
        this.emptyAllData = false
        tellModules('onHomeData', answer)

        // Reviewers of app stores don't see what people write to one another.
        if (useUsersStore().isTrustedAccount) return
        if (post?.categories.length) {
          this.post = { ...post, active: post.categories[0]!.id }
          void this.markCommunities()
          void this.openTab('post', this.post.active!)
        }
        if (comments) void this.openTab('comments', '')
      } finally {
        this.isLoading = false
      }
    },

    /** Whether the tab of the communities marks something new. */
    async markCommunities() {
      const communities = await getCommunities().catch(() => [])
      this.hasNewInCommunities = communities.some(
        ({ isUserCommunityMember, hasBeenViewedContent }) =>
          isUserCommunityMember && hasBeenViewedContent,
      )
    },

    /**
     * Shows another tab of a widget. Its cards count only while it is still the active one; when they
     * don't come, the former tab is there again with its own.
     */
    async openTab(widget: Widget, category: string) {
      const isNewest = newest[widget].start()
      const former = this[widget].active
      this[widget].active = category
      this.loading[widget] = true
      try {
        const answer = await loadTab(widget, category)
        if (isNewest()) this.$patch({ [widget]: { ...answer, active: category } })
      } catch {
        if (isNewest()) this[widget].active = former
      } finally {
        if (isNewest()) this.loading[widget] = false
      }
    },

    setVotes(widget: 'post' | 'comments', votes: VoteCounter) {
      const isIt = (item: { id: unknown }) => String(item.id) === String(votes.id)
      if (widget === 'comments') {
        const comment = this.comments.items.find(isIt)
        if (comment) comment.votes = votes
      } else {
        const post = this.post.items.find(isIt)
        if (post?.counters) post.counters.votes = votes
      }
    },
    setVote(vote: Omit<VoteCounter, 'count'>) {
      return sendVote(vote)
    },
  },
})

async function loadTab(widget: Widget, category: string): Promise<Tabbed<unknown>> {
  if (widget === 'comments') return getComments(category)
  if (widget === 'study') return getStudy(category)
  const posts = await getPosts(category)
  if (category !== 'community') return posts
  const communities = await getCommunities().catch(() => [])
  const own = communities.filter(({ isUserCommunityMember }) => isUserCommunityMember)
  const ids = new Set(own.map(({ id }) => String(id)))
  return { ...posts, items: [...orderCommunityPosts(posts.items, ids)] }
}
