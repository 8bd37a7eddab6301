import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'errors',
  access: true,
})
