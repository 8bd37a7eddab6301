import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'efficiency',
  access: false,
})
