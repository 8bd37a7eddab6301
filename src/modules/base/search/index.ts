import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'search',
  access: false,
})
