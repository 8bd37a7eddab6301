import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'indexHappiness',
  access: false,
})
