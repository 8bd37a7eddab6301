import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'dayQuestion',
  access: false,
})
