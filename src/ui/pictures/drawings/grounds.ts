/** Backgrounds for white text or a white card. */
const wall = '<path fill="var(--main)" d="M0 0h390v260H0z"/>'

export const grounds = {
  'module-ground-1': `${wall}<g fill="#fff" fill-opacity=".07"><circle cx="330" cy="40" r="230"/><circle cx="330" cy="40" r="165"/><circle cx="330" cy="40" r="105"/><circle cx="330" cy="40" r="52"/></g>`,
  'module-ground-2': `${wall}<path fill="#fff" fill-opacity=".12" d="M0 0v92a32.5 32.5 0 0 0 65 0V0zM130 0v92a32.5 32.5 0 0 0 65 0V0zM260 0v92a32.5 32.5 0 0 0 65 0V0z"/><path fill="#fff" fill-opacity=".05" d="M65 0v92a32.5 32.5 0 0 0 65 0V0zM195 0v92a32.5 32.5 0 0 0 65 0V0zM325 0v92a32.5 32.5 0 0 0 65 0V0z"/>`,
  'module-ground-3': `${wall}<path fill="#fff" fill-opacity=".08" d="M0 120c70-50 130-40 200 0s130 40 190-10v150H0z"/><path fill="#fff" fill-opacity=".08" d="M0 170c70-50 130-40 200 0s130 40 190-10v100H0z"/><path fill="#fff" fill-opacity=".08" d="M0 220c70-50 130-40 200 0s130 40 190-10v50H0z"/><circle fill="#fff" fill-opacity=".12" cx="316" cy="62" r="30"/>`,
  'module-ground-4': `${wall}<path fill="#fff" fill-opacity=".08" d="M195 290-60 120V0zM195 290 20-40h110zM195 290 180-40h90zM195 290 330-40h110zM195 290 450 60v110z"/>`,
}
