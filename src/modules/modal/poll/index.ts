import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'poll',
  access: false,
})
