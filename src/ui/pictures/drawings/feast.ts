import { balloon, bird, cake, ground, partyHat, shadow, sky, sparkle } from './parts'

export const feast = {
  'birthday-screen': `${sky}${ground(154)}${shadow(112, 174, 40, 5)}${balloon(166, 62, 'var(--sun)', 'c0 40-16 30-18 66')}${balloon(196, 92, 'var(--soft)', 'c0 30-40 20-48 40')}${bird(56, 78, 2.15, { happy: true })}${partyHat(56, 78, 2.15)}${sparkle(48, 50, 9)}${sparkle(44, 112, 6, 'var(--soft)')}`,

  'congrats-screen': `${sky}${ground(152, 10)}${bird(92, 40, 2.2, { flies: true, legs: false, tail: -36, happy: true })}<g transform="translate(1 -6) rotate(-10 84 90)"><path fill="var(--shade)" d="M40 96h62v42H40z"/><rect fill="#fff" x="34" y="90" width="62" height="42" rx="4"/><path fill="none" stroke="var(--soft)" stroke-width="4" stroke-linejoin="round" d="m36 93 29 22 29-22"/><path fill="var(--sun)" d="m65 127-9-9a5.5 5.5 0 0 1 9-7 5.5 5.5 0 0 1 9 7z"/></g>${sparkle(56, 48, 11)}${sparkle(184, 156, 8)}${sparkle(100, 28, 6, 'var(--soft)')}`,

  'birthday-greeting': `${sky}${ground(150)}<path fill="none" stroke="var(--deep)" stroke-width="2.5" d="M53 37q30 13 67 13t67-13"/><path fill="var(--sun)" d="m63 42 14 4-9 12zm84 5 14-3-4 14z"/><path fill="var(--main)" d="m84 47 14 2-8 12z"/><path fill="var(--soft)" d="m106 50 14 0-7 12zm61-7 13-4-3 14z"/>${shadow(94, 168, 44, 4)}${shadow(166, 169, 26, 4)}<g transform="translate(4 56) scale(.67)">${cake}</g>${bird(116, 95, 1.7)}${partyHat(116, 95, 1.7)}${sparkle(36, 84, 8)}${sparkle(206, 92, 8)}`,
}
