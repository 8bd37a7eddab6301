import { defineStore } from 'pinia'
import { notifyModules } from '@/core/modules/registry'
import { useUsersStore } from '@/core/session/users'
import { latest } from '@/core/latest'
import { listTable } from '@/core/store/entities'
import { showLoadError } from '@/core/portal/show-error'
import { sendQuery } from '@/core/offline/send-query'
import { isClosedPage } from '@/core/router/may-open'
import { toArray } from '@/core/portal/answer'
import { isCancel } from '@/core/portal/http'
import { sendLike, type Votes } from '@/patterns/likes/votes'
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

/** A widget with tabs and its active one. */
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
    /** Nothing was ever loaded. */
    emptyAllData: true,
    isLoading: false,
    /** Tabs that are loading. The last tab's cards stay until then. */
    opening: { post: null, comments: null, study: null } as Record<Widget, string | null>,
    widgets: [] as string[],
    tiles: [] as string[],
    banners: [] as DashboardBanner[],
    post: nothing<DashboardPost>(),
    comments: nothing<DashboardComment>(),
    study: nothing<DashboardStudyItem>(),
    /** Something new in one of the user's communities. */
    hasNewInCommunities: false,
  }),
  getters: {
    chosenTab: (state) => (widget: Widget) => state.opening[widget] ?? state[widget].active,
    /** Whether another tab is loading, not only an update of the active one. */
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
      // Without banners the portal may leave their list out.
      if (banners) this.banners = toArray(banners.banners)
      if (study) {
        const tab = validTab(study.categories, this.chosenTab('study'))
        // The answer only has the cards of the first tab.
        if (tab && tab !== study.categories?.[0]?.id) void this.openTab('study', tab)
        else this.study = { ...nothing(), ...study, active: tab ?? null }
      }
      this.emptyAllData = false
      notifyModules('onHomeData', answer, requestedAt)

      // Reviewers of app stores don't see users' posts and comments.
      if (useUsersStore().isTrustedAccount) return
      const tab = post && validTab(openTabs(post.categories), this.chosenTab('post'))
      if (comments) {
        // An empty tab hides the widget with its tabs, so the first one is opened instead.
        const isShown = this.comments.items.length > 0
        void this.openTab('comments', (isShown && this.chosenTab('comments')) || '')
      }
      if (post && tab) {
        if (this.post.active === null) this.post = { ...nothing(), ...post, active: tab }
        else this.post.categories = post.categories ?? []
        void this.markCommunities()
        // Pulling down shows the spinner until the posts have loaded.
        await this.openTab('post', tab)
      }
    },

    /** Updates the mark for something new on the communities' tab. */
    async markCommunities() {
      const communities = await getCommunities().catch(() => [])
      this.hasNewInCommunities = communities.some(
        ({ isUserCommunityMember, hasBeenViewedContent }) =>
          isUserCommunityMember && !hasBeenViewedContent,
      )
    },

    /**
     * Opens a tab of a widget or updates the active one. Ignores the answer if another tab was chosen meanwhile, and
     * returns to the last tab after an error.
     */
    async openTab(widget: Widget, category: string) {
      const isNewest = newest[widget].start()
      this.opening[widget] = category
      try {
        // Shows the tap first, as sending a request takes a slow phone half a frame.
        await new Promise((go) => setTimeout(go))
        const answer = await loadTab(widget, category)
        if (!isNewest()) return
        const { items = [], categories = this[widget].categories } = answer
        // Only for the same tab, as cards of different tabs may have the same ids.
        const isRenewed = widget !== 'study' && category === this[widget].active
        const shown = isRenewed ? homeCards[widget].withChanges(items as never[]) : items
        Object.assign(this[widget], { items: shown, categories, active: category })
      } catch (error) {
        // The last tab is shown again, so the user needs to know why.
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

/** Loads home. `isLoading` includes the time in which the request waits for the offline queue. */
export async function loadHome(): Promise<void> {
  const dashboard = useDashboardStore()
  dashboard.isLoading = true
  try {
    await sendQuery('get', dashboard.getData)
  } finally {
    dashboard.isLoading = false
  }
}

/** Leaves out tabs of closed modules. A tab's id is the address of its page. */
const openTabs = (tabs: DashboardCategory[] = []) =>
  tabs.filter(({ id }) => !isClosedPage(`/${id}`))

/** The chosen tab, or the first one if the portal no longer has it. */
function validTab(tabs: DashboardCategory[] = [], chosen: string | null): string | undefined {
  return (tabs.find(({ id }) => id === chosen) ?? tabs[0])?.id
}

/** Tables for likes on cards, which are persisted with the home page's store. */
export const homeCards = {
  post: listTable<DashboardPost>(() => useDashboardStore().post.items),
  comments: listTable<DashboardComment>(() => useDashboardStore().comments.items),
}

export const sendHomeLike = ({ model, id, vote }: Votes) =>
  sendLike(useDashboardStore().setVote, { model, id, vote })

async function loadTab(widget: Widget, category: string): Promise<Partial<Tabbed<unknown>>> {
  if (widget === 'comments') return getComments(category)
  if (widget === 'study') return getStudy(category)
  const posts = await getPosts(category)
  if (category !== 'community') return posts
  const communities = await getCommunities().catch((error) => {
    // The session has ended, so the posts aren't needed.
    if (isCancel(error)) throw error
    return []
  })
  const ownCommunities = communities.filter(({ isUserCommunityMember }) => isUserCommunityMember)
  const ids = new Set(ownCommunities.map(({ id }) => String(id)))
  return { ...posts, items: [...orderCommunityPosts(posts.items ?? [], ids)] }
}
