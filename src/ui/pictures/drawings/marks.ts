export const marks = {
  'close-white':
    '<path fill="none" stroke="#fff" stroke-width="2" stroke-linecap="round" d="m6 6 12 12M18 6 6 18"/>',
  connect_icon:
    '<path fill="var(--main)" d="M6 3h9a4 4 0 0 1 4 4v1h-6a4 4 0 0 0-4 4v3l-4 3v-3a4 4 0 0 1-3-4V7a4 4 0 0 1 4-4"/><path fill="var(--soft)" d="M13 10h6a3 3 0 0 1 3 3v3a3 3 0 0 1-2 2.8V22l-4-3h-3a3 3 0 0 1-3-3v-3a3 3 0 0 1 3-3"/>',
  oauth:
    '<path fill="var(--main)" d="M12 2 4 5v6.5c0 5 3.4 8.7 8 10.5 4.6-1.8 8-5.5 8-10.5V5z"/><path fill="var(--shade)" d="M12 2v20c4.6-1.8 8-5.5 8-10.5V5z"/><circle fill="#fff" cx="12" cy="10" r="2.6"/><path fill="#fff" d="M10.9 11h2.2l.9 5.5h-4z"/>',
  'sign-on':
    '<path fill="none" stroke="var(--main)" stroke-width="2.5" stroke-linecap="round" stroke-linejoin="round" d="M13 4h4a3 3 0 0 1 3 3v10a3 3 0 0 1-3 3h-4"/><path fill="none" stroke="var(--deep)" stroke-width="2.5" stroke-linecap="round" stroke-linejoin="round" d="M4 12h10m-4-4 4 4-4 4"/>',
}
