import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'documents',
  access: false,
})
