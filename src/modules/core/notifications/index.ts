import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'notifications',
  access: true,
})
