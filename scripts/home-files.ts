/** The build puts home's first screen, the posts at its lower edge and the widgets below it into a file each. */
export const homeFiles = {
  firstScreen: [
    'virtual:texts/ru-home',
    'src/app/layouts/MobileLayout.vue',
    'src/modules/base/messenger/components/QvMessengerButton.vue',
    'src/modules/base/rating/components/QvMiniWidgetRating.vue',
    'src/modules/core/dashboard/components/QvMiniWidgets.vue',
    'src/modules/core/dashboard/components/QvNewPosts.vue',
    'src/modules/core/dashboard/components/QvSlideBanners.vue',
    'src/modules/core/dashboard/pages/HomePage.vue',
    'src/modules/modal/dayQuestion/components/QvMiniWidgetDayQuestion.vue',
    'src/modules/modal/hotkey/components/QvMiniWidgetHotkeys.vue',
    'src/modules/modal/indexHappiness/components/QvIndexHappinessBanner.vue',
    'src/modules/modal/poll/components/QvMiniWidgetPoll.vue',
    'src/ui/widgets/QvMiniWidgetTemplate.vue',
  ],
  posts: ['src/core/texts/dates.ts', 'src/modules/core/dashboard/components/QvNewPostsCard.vue'],
  below: [
    'src/modules/base/birthdays/components/QvBirthdaysWidget.vue',
    'src/modules/base/blogs/components/QvBlogsWidget.vue',
    'src/modules/base/library/components/QvLibraryWidget.vue',
    'src/modules/base/news/components/QvNewsList.vue',
    'src/modules/core/dashboard/components/CardSkeleton.vue',
    'src/modules/core/dashboard/components/QvEducation.vue',
    'src/modules/core/dashboard/components/QvEducationCard.vue',
    'src/modules/core/dashboard/components/QvNewComments.vue',
    'src/modules/core/dashboard/components/QvNewCommentsCard.vue',
    'src/modules/core/dashboard/components/TabCards.vue',
  ],
}

/** The modules with a widget, tile or banner on home: their texts come with it. */
export const homeModules = [
  'base/birthdays',
  'base/blogs',
  'base/library',
  'base/news',
  'base/rating',
  'core/dashboard',
  'modal/dayQuestion',
  'modal/hotkey',
  'modal/indexHappiness',
  'modal/poll',
]

/** For the build's groups. */
export const isIn = (files: readonly string[]) => (id: string) => {
  const path = id.replaceAll('\\', '/')
  return files.some((file) => path.endsWith(file))
}
