import { defineAppModule } from '@/core/modules/module'
import { openAndRefresh } from '@/core/router/page-params'
import { starsRoutes } from './routes'

const store = () => import('./store').then((module) => module.useStarsStore)

/** Opens the nomination of a push, if it has one. */
async function openNomination({ starNomination }: Record<string, unknown>) {
  const { type } = Object(starNomination) as { type?: string }
  if (type) (await store())().openNomination(type)
}

export default defineAppModule({
  name: 'stars',
  access: false,
  stores: { stars: store },
  routes: starsRoutes,
  menu: {
    order: 20,
    icon: 'star',
    i18n: 'menu.views.MenuSlide.itemStars',
    url: '/stars',
    activeRoutes: ['stars'],
  },
  interceptor: [
    { title: 'Страница звёзд', example: '/stars', regex: /^\/stars$/, path: '/stars' },
    {
      title: 'Страница пользователя звёзд',
      example: '/stars/user/25001',
      regex: /^\/stars\/user\/(\w+)$/,
      path: '/stars/user/$1',
    },
  ],
  inapi: [
    {
      event: 'stars/starHistory',
      example: { userId: 11, starNomination: { type: 'default' } },
      async action(data) {
        await openNomination(data)
        if (data.userId) openAndRefresh(`/stars/user/${String(data.userId)}`)
      },
    },
    ...[
      'stars/open.module.start.page',
      'stars/star.last.day.remind',
      'stars/first.day.first.place.remind',
      'stars/first.day.prize.place.remind',
      'stars/first.day.other.place.remind',
    ].map((event) => ({
      event,
      example: { starNomination: { type: 'default' } },
      async action(data: Record<string, unknown>) {
        await openNomination(data)
        openAndRefresh('/stars')
      },
    })),
  ],
})
