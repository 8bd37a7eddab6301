import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'photoreports',
  access: false,
  menu: {
    order: 10,
    icon: 'image',
    i18n: 'photoreports.module.title',
    url: '/photoreports',
  },
})
