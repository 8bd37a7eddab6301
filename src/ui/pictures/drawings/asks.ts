import { bird, ground, shadow, sky, sparkle } from './parts'

export const asks = {
  'password-change': `${sky}${ground(154)}${shadow(112, 164, 46)}<path fill="none" stroke="var(--deep)" stroke-width="12" d="M78 92V72a26 26 0 0 1 52 0v20"/><rect fill="var(--main)" x="60" y="86" width="88" height="76" rx="12"/><path fill="var(--shade)" d="M130 86h6a12 12 0 0 1 12 12v52a12 12 0 0 1-12 12h-6z"/><circle fill="#fff" cx="92" cy="116" r="10"/><path fill="#fff" d="M88 118h8l3 22H85z"/>${shadow(178, 164, 24, 4)}${bird(149, 98, 1.45)}<path fill="none" stroke="var(--sun)" stroke-width="5" stroke-linecap="round" d="M132 126h-24m3 0v7m8-7v5"/><circle fill="none" stroke="var(--sun)" stroke-width="5" cx="140" cy="126" r="8"/>`,

  'survey-inspires': `${sky}${ground(154)}${shadow(128, 172, 30, 4)}<circle fill="var(--glow)" cx="120" cy="82" r="58" opacity=".6"/><path fill="var(--sun)" d="M120 38a44 44 0 0 1 28 78c-6 5-8 10-8 18h-40c0-8-2-13-8-18a44 44 0 0 1 28-78"/><path fill="#fff" d="m120 112-18-18a11 11 0 0 1 18-13 11 11 0 0 1 18 13z"/><path fill="var(--deep)" d="M100 138h40v22a10 10 0 0 1-10 10h-20a10 10 0 0 1-10-10z"/><path stroke="var(--soft)" stroke-width="4" d="M100 148h40M100 158h40"/>`,

  'survey-improves': `${sky}${ground(154)}${shadow(104, 170, 38, 4)}<path fill="none" stroke="var(--deep)" stroke-width="6" stroke-linecap="round" d="M96 128c0-30 2-40 2-66"/><path fill="var(--soft)" d="M98 92c-30 2-42-12-42-34 26-2 42 10 42 34"/><path fill="var(--main)" d="M98 76c0-28 16-42 46-42 0 30-16 44-46 42"/><path fill="var(--sun)" d="M64 122h66v14H64zM70 136h54l-7 34H77z"/>${sparkle(52, 40, 8)}${bird(136, 100, 1.5)}`,
}
