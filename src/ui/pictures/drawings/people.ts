import { bird } from './parts'

export const people = {
  'avatar-default':
    '<path fill="var(--pale)" d="M0 0h48v48H0z"/><circle fill="var(--soft)" cx="24" cy="19" r="8.5"/><path fill="var(--soft)" d="M6 48a18 17 0 0 1 36 0z"/>',

  'avatar-deleted':
    '<path fill="var(--qv-color-gray-200)" d="M0 0h48v48H0z"/><g fill="none" stroke="var(--qv-color-gray-400)" stroke-width="2.5" stroke-dasharray="1.1 .9"><circle cx="24" cy="18.5" r="8" pathLength="16"/><path d="M8 48a16 16 0 0 1 32 0" pathLength="17.1"/></g>',

  'avatar-company': `<path fill="var(--mist)" d="M0 0h48v48H0z"/>${bird(8, 8, 0.72, { tail: 0, legs: false })}`,

  'avatar-bot': `<path fill="var(--pale)" d="M0 0h48v48H0z"/><path stroke="var(--deep)" stroke-width="2" d="M24 8v8"/><circle fill="var(--sun)" cx="24" cy="8" r="3"/><rect fill="var(--deep)" x="6" y="21" width="36" height="10" rx="4"/><rect fill="var(--main)" x="10" y="14" width="28" height="24" rx="8"/><rect fill="#fff" x="14" y="19" width="20" height="11" rx="5.5"/><circle fill="var(--deep)" cx="19.5" cy="24.5" r="2.2"/><circle fill="var(--deep)" cx="28.5" cy="24.5" r="2.2"/><path fill="var(--soft)" d="M12 48a12 7 0 0 1 24 0z"/>`,
}
