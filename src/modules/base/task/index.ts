import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'task',
  access: true,
  itemPages: { task: '/task/:id' },
})
