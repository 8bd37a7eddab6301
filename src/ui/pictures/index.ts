import { shallowRef } from 'vue'
import { afterFirstRender } from '@/core/first-render'

/** Pictures that are loaded together and have the same `viewBox`. */
function group<Name extends string>(
  viewBox: string,
  names: readonly Name[],
  load: () => Promise<Record<Name, string>>,
) {
  return { viewBox, names, load, drawings: shallowRef<Partial<Record<string, string>>>() }
}

/** Around the round background. */
const scene = '16 2 208 188'

/** States of any page: an error, success, an empty list. */
const states = group(
  scene,
  [
    'document',
    'done-screen',
    'empty-article',
    'empty-default',
    'empty-search',
    'fail-screen',
    'not-found',
    'offline-screen',
    'search-not-found',
    'search-start',
    'success-screen',
  ],
  async () => (await import('./drawings/states')).states,
)

const groups = [
  states,
  group(
    scene,
    [
      'empty-about',
      'empty-birthdays',
      'empty-blogs',
      'empty-catalog',
      'empty-chats',
      'empty-comments',
      'empty-events',
      'empty-favorites',
      'empty-library',
      'empty-poll',
      'empty-posts',
      'empty-pulse',
      'empty-question',
      'empty-quests',
      'empty-rating',
      'empty-stars',
      'empty-stars-search',
      'sandglass',
    ],
    async () => (await import('./drawings/empty')).empty,
  ),
  group(
    scene,
    ['birthday-greeting', 'birthday-screen', 'congrats-screen'],
    async () => (await import('./drawings/feast')).feast,
  ),
  group(
    scene,
    ['password-change', 'survey-improves', 'survey-inspires'],
    async () => (await import('./drawings/asks')).asks,
  ),
  group(
    '0 0 320 240',
    ['module-blogs', 'module-brainbattle', 'module-catalog', 'module-pulse'],
    async () => (await import('./drawings/modules')).modules,
  ),
  group(
    '0 0 390 260',
    ['module-ground-1', 'module-ground-2', 'module-ground-3', 'module-ground-4'],
    async () => (await import('./drawings/grounds')).grounds,
  ),
  group(
    '0 0 48 48',
    ['avatar-bot', 'avatar-company', 'avatar-default', 'avatar-deleted'],
    async () => (await import('./drawings/people')).people,
  ),
  group(
    '0 0 48 48',
    [
      'certificate-100',
      'certificate-finish',
      'certificate-on-time',
      'certificate-stage',
      'ghost',
      'points',
      'prize',
      'rate-1',
      'rate-1-active',
      'rate-2',
      'rate-2-active',
      'rate-3',
      'rate-3-active',
      'rate-4',
      'rate-4-active',
      'rate-5',
      'rate-5-active',
      'stage',
      'versus',
    ],
    async () => (await import('./drawings/badges')).badges,
  ),
  group(
    '0 0 150 150',
    ['birthday-corner-bottom', 'birthday-corner-top', 'firework'],
    async () => (await import('./drawings/sparks')).sparks,
  ),
  group(
    '0 0 24 24',
    ['close-white', 'connect_icon', 'oauth', 'sign-on'],
    async () => (await import('./drawings/marks')).marks,
  ),
]

export type PictureName = (typeof groups)[number]['names'][number]

export const pictureNames: readonly PictureName[] = groups.flatMap(({ names }) => names)

const loading = new Set<object>()

async function load(group: (typeof groups)[number]) {
  if (loading.has(group)) return
  loading.add(group)
  try {
    // Not during the first screen.
    await afterFirstRender()
    group.drawings.value = await group.load()
  } catch {
    // The picture stays empty; the next call loads again.
    loading.delete(group)
  }
}

// Loaded early: one of them is shown when there is no network.
globalThis.addEventListener?.('load', () => void load(states))

/** A picture's size, and its drawing once that has loaded. */
export function findPicture(name: string) {
  const found = groups.find(({ names }) => (names as readonly string[]).includes(name))
  if (!found) return undefined
  if (!found.drawings.value) void load(found)
  return { viewBox: found.viewBox, data: found.drawings.value?.[name] }
}
