import { mapStar } from './parts'

/** Mouths from unhappy to delighted, in a 48 px face. */
const mouths = [
  '<path d="M16 35a9 9 0 0 1 16 0M12.5 15.5l5-2.5M35.5 15.5l-5-2.5"/>',
  '<path d="M17 33.5a11 11 0 0 1 14 0"/>',
  '<path d="M17 32h14"/>',
  '<path d="M16 30a10 10 0 0 0 16 0"/>',
  '<path fill="var(--face-line)" d="M14.5 28.5h19a9.5 9.5 0 0 1-19 0z"/>',
]
const face = (score: number) =>
  `<circle fill="var(--face)" cx="24" cy="24" r="21"/><path fill="var(--face-dusk)" d="M36.9 7.5a21 21 0 1 1-29.4 29.4A21 21 0 0 0 36.9 7.5"/><circle fill="var(--face-line)" cx="17" cy="21.5" r="2.6"/><circle fill="var(--face-line)" cx="31" cy="21.5" r="2.6"/><g fill="none" stroke="var(--face-line)" stroke-width="2.8" stroke-linecap="round" stroke-linejoin="round">${mouths[score - 1]}</g>`
const plain = (score: number) =>
  `<g style="--face:var(--qv-color-gray-200);--face-dusk:var(--qv-color-gray-300);--face-line:var(--qv-color-gray-500)">${face(score)}</g>`
const chosen = (score: number) =>
  `<g style="--face:var(--sun);--face-dusk:var(--qv-color-yellow-500);--face-line:var(--deep)">${face(score)}</g>`

/** A rosette with an icon in the middle. */
const rosette = (sign: string) =>
  `<path fill="var(--deep)" d="m14 26-6 18 7-2.5 4 5.5 6-17zm20 0 6 18-7-2.5-4 5.5-6-17z"/><circle fill="var(--main)" cx="24" cy="18.5" r="17"/><path fill="var(--shade)" d="M34.4 5a17 17 0 1 1-23.9 23.9A17 17 0 0 0 34.4 5"/><circle fill="#fff" cx="24" cy="18.5" r="12"/>${sign}`

export const badges = {
  'rate-1': plain(1),
  'rate-2': plain(2),
  'rate-3': plain(3),
  'rate-4': plain(4),
  'rate-5': plain(5),
  'rate-1-active': chosen(1),
  'rate-2-active': chosen(2),
  'rate-3-active': chosen(3),
  'rate-4-active': chosen(4),
  'rate-5-active': chosen(5),

  'certificate-100': rosette(mapStar(24, 19, 9.5)),
  'certificate-finish': rosette(
    '<path stroke="var(--deep)" stroke-width="2" stroke-linecap="round" d="M20 12v14"/><path fill="var(--sun)" d="M21 11.5h10l-3 4 3 4H21z"/>',
  ),
  'certificate-on-time': rosette(
    '<path fill="var(--glow)" d="M24 10.5a8 8 0 0 1 8 8h-8z"/><path fill="none" stroke="var(--deep)" stroke-width="2.2" stroke-linecap="round" stroke-linejoin="round" d="M24 11v7.5h5.5"/>',
  ),
  'certificate-stage': rosette(
    '<path fill="var(--soft)" d="M16 24.5v-4.5h5.3v4.5z"/><path fill="var(--main)" d="M21.3 24.5v-8h5.4v8z"/><path fill="var(--sun)" d="M26.7 24.5v-12H32v12z"/>',
  ),

  points:
    '<circle fill="var(--qv-color-yellow-500)" cx="24" cy="26" r="19"/><circle fill="var(--sun)" cx="24" cy="22.5" r="19"/><circle fill="var(--glow)" cx="24" cy="22.5" r="14"/><path fill="var(--qv-color-yellow-500)" d="M31.5 30H24a7.5 7.5 0 1 1 7.5-7.5z"/>',
  prize:
    '<path fill="var(--soft)" d="M8 22h32v20a3 3 0 0 1-3 3H11a3 3 0 0 1-3-3z"/><path fill="var(--shade)" d="M8 22h32v4H8zM33 26h7v16a3 3 0 0 1-3 3h-4z"/><rect fill="var(--main)" x="5" y="14" width="38" height="9" rx="2"/><path fill="var(--sun)" d="M20.5 14h7v31h-7z"/><path fill="none" stroke="var(--sun)" stroke-width="3.5" stroke-linejoin="round" d="M24 13.5C13 12.5 13 3 18.5 4.5 22.5 6 24 13.5 24 13.5s1.5-7.5 5.5-9C35 3 35 12.5 24 13.5"/>',
  stage:
    '<path fill="var(--soft)" d="m25 13 19 27H6z"/><path fill="var(--shade)" d="m25 13 19 27H30z"/><path fill="#fff" d="m25 13 6.3 9-3.8-1.2-2.5 3-2.8-2.6-3.7 2z"/><path stroke="var(--deep)" stroke-width="2" stroke-linecap="round" d="M25 13V4"/><path fill="var(--sun)" d="M25.5 3.5h10l-2.5 3.2 2.5 3.3h-10z"/>',
  ghost:
    '<path fill="var(--pale)" d="M24 4a16 16 0 0 1 16 16v24l-5.3-4.5L29.3 44 24 39.5 18.7 44l-5.4-4.5L8 44V20A16 16 0 0 1 24 4"/><path fill="var(--shade)" d="M30 5.2A16 16 0 0 1 40 20v24l-5.3-4.5-2.7 2.3V20c0-6-1-11-2-14.8"/><circle fill="var(--deep)" cx="18" cy="20" r="2.8"/><circle fill="var(--deep)" cx="28" cy="20" r="2.8"/><ellipse fill="var(--deep)" cx="23" cy="27.5" rx="2.5" ry="3"/>',
  versus:
    '<circle fill="var(--main)" cx="24" cy="24" r="21"/><path fill="var(--shade)" d="M36.9 7.5a21 21 0 1 1-29.4 29.4A21 21 0 0 0 36.9 7.5"/><path fill="var(--sun)" d="M28.5 7 14 26.5h8.5L18.5 41 34 21h-8.7z"/><path fill="var(--glow)" d="M28.5 7 14 26.5h4z"/>',
}
