import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'nps',
  access: false,
})
