import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'blogs',
  access: false,
  menu: {
    order: 20,
    icon: 'comment-text',
    i18n: 'blogs.module.title',
    url: '/blogs',
  },
  itemPages: { discuss: '/blogs/:id' },
})
