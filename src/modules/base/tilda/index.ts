import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'tilda',
  access: false,
})
