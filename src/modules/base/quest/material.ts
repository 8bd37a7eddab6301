import { coerceTo } from '@/core/portal/answer'
import type { Id } from '@/core/store/entities'
import type { TimeValue } from '@/core/texts'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'
import type { MaterialStatus } from '@/patterns/materials/step'

/** The material itself, as its own module knows it. */
export interface MaterialData {
  /** An event that is still to be chosen has none. */
  id?: Id
  title?: string
  /**
   * Of an event: what the portal says about signing up; a text, or a text key with its values, as
   * `events.basic.event_quest`.
   */
  text?: string | [key: string, values?: Record<string, unknown>]
  preview_image?: string
  /** Added after the quest had been completed. */
  new?: boolean
  /** Tests and dialogs: "success", "fail"; tasks: "checking", "redo" …; events: the registration. */
  status?: { status?: string }
  links?: MaterialLink[]
  /** A test that waits for its reviewer. */
  review?: boolean
  /** When the chosen event starts, and in which zone. */
  date?: TimeValue
  timezone?: string
  startDate?: string
  /** The event is held online. */
  meeting?: { type?: string; url?: string } | null
}

/** One place in a stage: a material, an event to be chosen, or a course with materials of its own. */
export interface StageMaterial {
  id: Id
  type: string
  /** Within its stage, from 1. */
  materialNumber: number
  status: MaterialStatus
  data: MaterialData
  childrens?: StageMaterial[]
}

/** A material as its stage keeps it; the portal sends empty records as null or as an empty list. */
export function readMaterial(sent: StageMaterial, place: number): StageMaterial {
  return {
    ...sent,
    materialNumber: sent.materialNumber || place + 1,
    status: { ...sent.status },
    data: { ...coerceTo({ new: false }, sent.data), id: sent.data?.id ?? undefined },
    childrens: sent.childrens?.map(readMaterial),
  }
}

/** The card of a material on its stage's page, as links to it name the place. */
export const anchorOf = (id: Id) => `element${id}`

/** What a material's own module tells of it: "fail", "checking", "registration_accepted" … */
export const ownStatus = ({ data }: StageMaterial) => data.status?.status
