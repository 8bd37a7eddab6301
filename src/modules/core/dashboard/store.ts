import { defineStore } from 'pinia'
import { notifyModules } from '@/core/modules/registry'
import { useUsersStore } from '@/core/session/users'
import { latest } from '@/core/latest'
import { listTable } from '@/core/store/entities'
import { showLoadError } from '@/core/portal/show-error'
import { sendQuery } from '@/core/offline/send-query'
import { isClosedPage } from '@/core/router/may-open'
import { isCancel } from '@/core/portal/http'
import type { Votes } from '@/patterns/likes/votes'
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
} from './api'
import { orderCommunityPosts, splitWidgets } from './places'

/** A widget with tabs, as it is shown. */
export interface TabbedWidget<Item> extends Tabbed<Item> {
  active: string | null
}

const nothing = <Item>(): TabbedWidget<Item> => ({ categories: [], items: [], active: null })

const newest = { post: latest(), comments: latest(), study: latest() }
type Widget = keyof typeof newest

export const useDashboardStore = defineStore('dashboard', {
  persist: [
    'emptyAllData',
    'widgets',
    'tiles',
    'banners',
    'post',
    'comments',
    'study',
    'hasNewInCommunities',
  ],
  state: () => ({
    /** No answer has ever come: there is nothing to show. */
    emptyAllData: true,
    isLoading: false,
    /** Tabs whose cards are on their way. Until they are there, the former ones stay. */
    opening: { post: null, comments: null, study: null } as Record<Widget, string | null>,
    widgets: [] as string[],
    tiles: [] as string[],
    banners: [] as DashboardBanner[],
    post: nothing<DashboardPost>(),
    comments: nothing<DashboardComment>(),
    study: nothing<DashboardStudyItem>(),
    /** Something new in a community of the person's own. */
    hasNewInCommunities: false,
  }),
  getters: {
    chosenTab: (state) => (widget: Widget) => state.opening[widget] ?? state[widget].active,
    /** Another tab's cards are awaited; a tab that is only brought up to date goes on as it is. */
    isChangingTab: (state) => (widget: Widget) =>
      state.opening[widget] !== null && state.opening[widget] !== state[widget].active,
    postCategories: (state): DashboardCategory[] =>
      openTabs(state.post.categories).map((category) =>
        category.id === 'community' ? { ...category, new: state.hasNewInCommunities } : category,
      ),
  },
  actions: {
    async getData() {
      const requestedAt = performance.now()
      const answer = await getDashboard()
      const { widgets, banners, post, comments, study } = answer
      if (widgets) this.$patch(splitWidgets(widgets))
      if (banners?.banners) this.banners = banners.banners
      if (study) {
        const tab = keptTab(study.categories, this.chosenTab('study'))
        // The answer holds the cards of the first tab only.
        if (tab && tab !== study.categories?.[0]?.id) void this.openTab('study', tab)
        else this.study = { ...nothing(), ...study, active: tab ?? null }
      }
      this.emptyAllData = false
      notifyModules('onHomeData', answer, requestedAt)

      // Reviewers of app stores don't see what people write to one another.
      if (useUsersStore().isTrustedAccount) return
      const tab = post && keptTab(openTabs(post.categories), this.chosenTab('post'))
      if (comments) {
        // An empty tab takes the widget away, and nobody could leave it.
        const isShown = this.comments.items.length > 0
        void this.openTab('comments', (isShown && this.chosenTab('comments')) || '')
      }
      if (post && tab) {
        if (this.post.active === null) this.post = { ...nothing(), ...post, active: tab }
        else this.post.categories = post.categories ?? []
        void this.markCommunities()
        // Who pulls the page down sees it at work until the new posts are there.
        await this.openTab('post', tab)
      }
    },

    /** Whether the tab of the communities marks something new. */
    async markCommunities() {
      const communities = await getCommunities().catch(() => [])
      this.hasNewInCommunities = communities.some(
        ({ isUserCommunityMember, hasBeenViewedContent }) =>
          isUserCommunityMember && !hasBeenViewedContent,
      )
    },

    /**
     * Shows another tab of a widget, or the present one anew. Cards count only while theirs is still
     * the chosen tab; when they don't come, the former tab is there again with its own.
     */
    async openTab(widget: Widget, category: string) {
      const isNewest = newest[widget].start()
      this.opening[widget] = category
      try {
        // The tap shows first: to send a request takes a slow phone half a frame.
        await new Promise((go) => setTimeout(go))
        const answer = await loadTab(widget, category)
        if (!isNewest()) return
        const { items = [], categories = this[widget].categories } = answer
        // Cards of another tab may have the same ids.
        const isRenewed = widget !== 'study' && category === this[widget].active
        const shown = isRenewed ? homeCards[widget].withChanges(items as never[]) : items
        Object.assign(this[widget], { items: shown, categories, active: category })
      } catch (error) {
        // The former tab is there again: without a word the tap would seem to have missed.
        if (isNewest() && this.isChangingTab(widget)) showLoadError(error)
      } finally {
        if (isNewest()) this.opening[widget] = null
      }
    },

    setVote(votes: Omit<Votes, 'count'>) {
      return sendVote(votes)
    },
  },
})

/** Home is loading also while its request waits for writes that were made offline. */
export async function loadHome(): Promise<void> {
  const dashboard = useDashboardStore()
  dashboard.isLoading = true
  try {
    await sendQuery('get', dashboard.getData)
  } finally {
    dashboard.isLoading = false
  }
}

/** Tabs of posts are named as the pages that they lead to; some may belong to closed modules. */
const openTabs = (tabs: DashboardCategory[] = []) =>
  tabs.filter(({ id }) => !isClosedPage(`/${id}`))

/** The chosen tab stays as long as the portal has it. */
function keptTab(tabs: DashboardCategory[] = [], chosen: string | null): string | undefined {
  return (tabs.find(({ id }) => id === chosen) ?? tabs[0])?.id
}

/** Their records, for likes: the home page survives a restart, so its cards live in its store. */
export const homeCards = {
  post: listTable<DashboardPost>(() => useDashboardStore().post.items),
  comments: listTable<DashboardComment>(() => useDashboardStore().comments.items),
}

export const sendHomeLike = ({ model, id, vote }: Votes) =>
  sendQuery('set', useDashboardStore().setVote, { model, id, vote })

async function loadTab(widget: Widget, category: string): Promise<Partial<Tabbed<unknown>>> {
  if (widget === 'comments') return getComments(category)
  if (widget === 'study') return getStudy(category)
  const posts = await getPosts(category)
  if (category !== 'community') return posts
  const communities = await getCommunities().catch((error) => {
    // The session is over, and the posts belong to it.
    if (isCancel(error)) throw error
    return []
  })
  const ownCommunities = communities.filter(({ isUserCommunityMember }) => isUserCommunityMember)
  const ids = new Set(ownCommunities.map(({ id }) => String(id)))
  return { ...posts, items: [...orderCommunityPosts(posts.items ?? [], ids)] }
}
