import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'messenger',
  access: true,
  // The next person is asked about the rules anew.
  onSessionEnd: () => localStorage.setItem('messengerAgreement', 'false'),
})
