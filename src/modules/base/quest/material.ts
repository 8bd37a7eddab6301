import { coerceTo } from '@/core/portal/answer'
import type { Id } from '@/core/store/entities'
import type { TimeValue } from '@/core/texts'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'
import type { MaterialStatus } from '@/patterns/materials/step'

/** The data from the material's own module. */
export interface MaterialData {
  /** Missing until the student has chosen an event. */
  id?: Id
  title?: string
  /** For events, a hint about registration: a text, or a text key such as `events.basic.event_quest`. */
  text?: string | [key: string, values?: Record<string, unknown>]
  preview_image?: string
  /** Added after the quest had been completed. */
  new?: boolean
  /**
   * Tests and dialogs: "success" or "fail". Tasks: "checking", "redo" and others. Events: the state of
   * the registration.
   */
  status?: { status?: string }
  links?: MaterialLink[]
  /** The test is being reviewed. */
  review?: boolean
  /** The start of the chosen event. */
  date?: TimeValue
  timezone?: string
  startDate?: string
  /** The event is held online. */
  meeting?: { type?: string; url?: string } | null
}

/** A material, an event to choose, or a course with materials of its own. */
export interface StageMaterial {
  id: Id
  type: string
  /** Counted within the stage, from 1. */
  materialNumber: number
  status: MaterialStatus
  data: MaterialData
  childrens?: StageMaterial[]
}

/** Fills in missing fields: the portal sends empty records as null or as an empty list. */
export function readMaterial(answer: StageMaterial, index: number): StageMaterial {
  return {
    ...answer,
    materialNumber: answer.materialNumber || index + 1,
    status: { ...answer.status },
    data: { ...coerceTo({ new: false }, answer.data), id: answer.data?.id ?? undefined },
    childrens: answer.childrens?.map(readMaterial),
  }
}

/** The element id of a material's card on its stage's page, for links to it. */
export const anchorOf = (id: Id) => `element${id}`

/** The status from the material's own module: "fail", "checking", "registration_accepted" and others. */
export const ownStatus = ({ data }: StageMaterial) => data.status?.status
