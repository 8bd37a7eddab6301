import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'checklists',
  access: false,
  menu: {
    order: 20,
    icon: 'list',
    i18n: 'checklists.module.title',
    url: '/checklists',
  },
})
