import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'comments',
  access: false,
})
