import { beforeEach, describe, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { answerWith } from '@/test-portal'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { orderCommunityPosts, splitWidgets } from './places'
import { toggleLike } from '@/patterns/likes/votes'
import { homeCards, sendHomeLike, loadHome, useDashboardStore } from './store'

connectPortalClient()
beforeEach(() => usePlatformStore().$patch({ baseUrl: 'https://portal.example' }))

test.each([
  [
    ['banners', 'hotkey', 'post', 'dayquestion', 'study', 'poll', 'news', 'rating'],
    ['banners', 'miniwidgets', 'post', 'study', 'news'],
    ['hotkey', 'dayquestion', 'poll', 'rating'],
  ],
  [['news', 'post', 'news', 'hotkey'], ['post', 'news', 'miniwidgets'], ['hotkey']],
])('the portal’s list %j is split into widgets and tiles', (names, widgets, tiles) => {
  expect(splitWidgets(names)).toEqual({ widgets, tiles })
})

test.each([
  ['none from own communities', 'abcde', '', 'abcde'],
  ['one own of more than three', 'abcde', 'd', 'abcde'],
  ['one own of three comes first', 'abc', 'c', 'cab'],
  ['exactly three own are shown alone', 'abcde', 'bde', 'bde'],
  ['more than three own', 'abcde', 'abde', 'abcde'],
])('posts of communities: %s', (_, posts, own, shown) => {
  const ordered = orderCommunityPosts(
    [...posts].map((id) => ({ community: { id } })),
    new Set(own),
  )
  expect(ordered.map(({ community }) => community.id).join('')).toBe(shown)
})

const tabs = (...ids: string[]) => ids.map((id) => ({ id, title: id }))
const post = (id: number, vote = 0) => ({
  id,
  counters: { votes: { model: 'pulse/pulse', id, count: 4, vote } },
})
const cards = (...ids: number[]) => ({
  data: { data: { categories: tabs('pulse', 'community'), items: ids.map((id) => post(id)) } },
})
const home = {
  widgets: ['post'],
  post: { categories: tabs('pulse', 'community'), items: [post(1)] },
}
const shown = () => useDashboardStore().post.items.map(({ id }) => id)

const votes = () => useDashboardStore().post.items[0]!.votes!
const like = () => toggleLike(homeCards.post, { id: votes().id!, votes: votes() }, sendHomeLike)

describe('posts on home', () => {
  let dashboard: ReturnType<typeof useDashboardStore>
  const answer = (answers: Parameters<typeof answerWith>[0]) =>
    answerWith({
      'GET /api/v1/dashboard_new': { data: home },
      'GET /api/v1/dashboard/post/pulse': cards(1, 2),
      ...answers,
    })
  beforeEach(() => {
    dashboard = useDashboardStore()
  })

  test('an answer for a tab that was left is ignored', async () => {
    let arrive = () => {}
    const late = new Promise<void>((resolve) => (arrive = resolve))
    answer({ 'GET /api/v1/dashboard/post/community': () => late.then(() => cards(8, 9)) })
    const left = dashboard.openTab('post', 'community')
    await dashboard.openTab('post', 'pulse')
    arrive()
    await left
    expect([dashboard.post.active, shown()]).toEqual(['pulse', [1, 2]])
  })

  test('if two other tabs fail to load, the last one is shown again', async () => {
    answer({})
    await dashboard.openTab('post', 'pulse')
    const others = [dashboard.openTab('post', 'community'), dashboard.openTab('post', 'gone')]
    expect(dashboard.chosenTab('post')).toBe('gone')
    await Promise.all(others)
    expect([dashboard.chosenTab('post'), shown()]).toEqual(['pulse', [1, 2]])
  })

  test('refreshing the page keeps the chosen tab', async () => {
    answer({ 'GET /api/v1/dashboard/post/community': cards(8, 9) })
    await dashboard.openTab('post', 'community')
    await dashboard.getData()
    expect(dashboard.isChangingTab('post')).toBe(false)
    await vi.waitFor(() => expect(dashboard.opening.post).toBeNull())
    expect([dashboard.chosenTab('post'), shown()]).toEqual(['community', [8, 9]])
  })

  test('an empty tab shows no posts of the last one', async () => {
    answer({ 'GET /api/v1/dashboard/post/community': { data: { data: [] } } })
    await dashboard.openTab('post', 'pulse')
    await dashboard.openTab('post', 'community')
    expect(dashboard.post).toEqual({
      active: 'community',
      items: [],
      categories: tabs('pulse', 'community'),
    })
  })

  test('loading includes the posts and the mark for new community posts', async () => {
    const news = { isUserCommunityMember: true, hasBeenViewedContent: false }
    answer({ 'GET /api/v1/community': { data: { items: [{ id: 3, ...news }] } } })
    await dashboard.getData()
    expect(shown()).toEqual([1, 2])
    expect(dashboard.postCategories.map((tab) => Boolean(tab.new))).toEqual([false, true])
  })

  test('a refused like is reverted, an accepted one gets the portal’s count', async () => {
    answer({ 'POST /api/v1/vote': { status: 500 } })
    await dashboard.openTab('post', 'pulse')
    const sent = like()
    expect(votes()).toMatchObject({ vote: 1, count: 5 })
    await sent
    expect(votes()).toMatchObject({ vote: 0, count: 4 })

    answer({ 'POST /api/v1/vote': { data: { data: { ...votes(), vote: 1, count: 11 } } } })
    await like()
    expect(votes()).toMatchObject({ vote: 1, count: 11 })
  })

  test('the last tap on a like wins over older answers', async () => {
    answer({
      'GET /api/v1/dashboard/post/pulse': async () => cards(1, 2),
      'POST /api/v1/vote': async ({ data }) => {
        await new Promise((resolve) => setTimeout(resolve, 5))
        const vote = Number(data.get('vote'))
        return { data: { ...votes(), vote, count: 4 + vote } }
      },
    })
    await dashboard.openTab('post', 'pulse')
    const seen: number[] = []
    watch(votes, ({ count }) => seen.push(count))

    // These cards were requested before the like.
    const cardsCame = dashboard.openTab('post', 'pulse')
    const first = like()
    await cardsCame
    await Promise.all([first, like()])
    expect(votes()).toMatchObject({ vote: 0, count: 4 })
    expect(seen.filter((count, i) => count !== seen[i - 1])).toEqual([5, 4])
  })
})

test('loading ends with the request; after an error or an empty answer the old content stays', async () => {
  const dashboard = useDashboardStore()
  answerWith({ 'GET /api/v1/dashboard_new': { data: { ...home, banners: { banners: [{}] } } } })
  const loaded = loadHome()
  // The request may first wait for the offline queue.
  expect(dashboard.isLoading).toBe(true)
  await loaded
  answerWith({})
  await expect(loadHome()).rejects.toThrow('Network Error')
  expect(dashboard).toMatchObject({
    isLoading: false,
    emptyAllData: false,
    widgets: ['miniwidgets', 'post'],
  })
  // Portals write empty parts in several ways. Null isn't the same as no banners.
  for (const [sent, banners] of [
    [{ banners: null }, [{}]],
    [{ banners: {}, post: [], study: [] }, []],
  ]) {
    answerWith({ 'GET /api/v1/dashboard_new': { data: sent } })
    await dashboard.getData()
    expect(dashboard).toMatchObject({ banners, study: { categories: [], items: [] } })
  }
})
