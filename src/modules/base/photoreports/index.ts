import { defineAppModule } from '@/core/modules/module'
import { photoReportRoutes } from './routes'

export default defineAppModule({
  name: 'photoreports',
  access: false,
  stores: { photoreports: () => import('./store').then((module) => module.usePhotoReportsStore) },
  routes: photoReportRoutes,
  menu: {
    order: 10,
    icon: 'image',
    i18n: 'photoreports.module.title',
    url: '/photoreports',
  },
  resumes: { 'photo-report/': () => import('./uploads').then((module) => module.resumeDrafts) },
  interceptor: [
    {
      title: 'Фотоотчёты',
      example: '/photo_report',
      regex: /^\/photo_report$/,
      path: '/photoreports',
      saveQuery: true,
    },
    {
      title: 'Фотоотчёты',
      example: '/photo_report/my/department/1/report/102?photo=105',
      regex: /^\/photo_report\/(.+)/,
      path: '/photoreports/$1',
      saveQuery: true,
    },
  ],
})
