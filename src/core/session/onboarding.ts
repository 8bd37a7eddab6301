import { defineStore } from 'pinia'
import { elapsedSince } from '@/core/elapsed'
import { toArray } from '@/core/portal/answer'
import { whenNotTyping } from '@/core/phone/keyboard'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { waitingPayloads } from '@/core/offline/waiting'
import { provideStores } from '@/core/store/actions'
import type { Id } from '@/core/store/entities'

export interface OnboardingSlide {
  id: Id
  video?: { url?: string; data?: { video?: { src?: string } }; description?: string } | null
  image?: string | null
  title?: string
  text: string
}

export interface OnboardingPresentation {
  id: Id
  buttonText: string
  slides: OnboardingSlide[]
}

interface GetPresentations {
  type?: string
  /** Does nothing if the last fetch is less than five minutes old. */
  lazy?: boolean
}

/** Slideshows that the portal shows the user. The app root opens the first. */
export const useOnboardingStore = defineStore('onboarding', {
  persist: ['presentations', 'actionTimer'],
  state: () => ({
    presentations: [] as OnboardingPresentation[],
    /** Time of the last fetch. */
    actionTimer: null as number | null,
    isOnboardingOpen: false,
    /** An answer requested earlier may still hold these. */
    completed: [] as Id[],
  }),
  actions: {
    async getPresentations({ type = 'actual', lazy = false }: GetPresentations = {}) {
      if (lazy && elapsedSince(this.actionTimer ?? 0) < 300_000) return undefined
      this.actionTimer = Date.now()
      try {
        const { data } = await portalHttpClient.get<{ presentations: OnboardingPresentation[] }>(
          portalPath`/api/v1/onboarding/${type}`,
        )
        await whenNotTyping()
        // The portal doesn't know yet which were finished offline.
        const finished = new Set([...this.completed, ...waitingPayloads(this.sendCompleteSlide)])
        this.presentations = toArray(data.presentations).filter(
          ({ id, slides }) => slides?.length > 0 && !finished.has(id),
        )
      } catch (error) {
        this.actionTimer = null
        throw error
      }
    },
    async sendCompleteSlide(id: Id) {
      const { data } = await portalHttpClient.get<{ url?: string }>(
        portalPath`/api/v1/onboarding/complete/${id}`,
        { isWrite: true },
      )
      this.completePresentationById(id)
      return data
    },
    updateOnboardingOpenState(isOpen = false) {
      this.isOnboardingOpen = isOpen
    },
    completePresentationById(id: Id) {
      this.completed.push(id)
      this.presentations = this.presentations.filter((presentation) => presentation.id !== id)
    },
  },
})

// For `sendCompleteSlide`, which may be queued.
provideStores({ onboarding: async () => useOnboardingStore })
