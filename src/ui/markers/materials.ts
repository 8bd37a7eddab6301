/** Names and colours of the kinds of learning materials. */
export const materialKinds = {
  lesson: { text: 'common.materialTypes.lesson', color: 'var(--qv-color-blue-500)' },
  dialog: { text: 'common.materialTypes.dialog', color: 'var(--qv-color-purple-500)' },
  test: { text: 'common.materialTypes.test', color: 'var(--qv-color-green-500)' },
  task: { text: 'common.materialTypes.task', color: 'var(--qv-color-warning-700)' },
  event: { text: 'common.materialTypes.event', color: 'var(--qv-color-orange-500)' },
  scorm: { text: 'common.materialTypes.scorm', color: 'var(--qv-color-purple-500)' },
  quest: { text: 'common.materialTypes.quest', color: 'var(--qv-color-gray-500)' },
  plan: { text: 'common.materialTypes.plan', color: 'var(--qv-color-gray-500)' },
} as const

type MaterialKind = keyof typeof materialKinds

export function isMaterialKind(kind: string): kind is MaterialKind {
  return Object.hasOwn(materialKinds, kind)
}
