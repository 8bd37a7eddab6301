import { balloon, sparkle } from './parts'

/** Rays around a centre, between two distances from it. */
function rays(count: number, from: number, to: number, colour: string, width: number, turn = 0) {
  const lines = Array.from({ length: count }, (_, i) => {
    const angle = turn + (i * 2 * Math.PI) / count
    const point = (r: number) =>
      `${(75 + r * Math.sin(angle)).toFixed(1)} ${(75 - r * Math.cos(angle)).toFixed(1)}`
    return `M${point(from)}L${point(to)}`
  })
  return `<path stroke="${colour}" stroke-width="${width}" stroke-linecap="round" d="${lines.join('')}"/>`
}

export const sparks = {
  firework: `${rays(10, 26, 48, 'var(--sun)', 5)}${rays(10, 36, 62, 'var(--main)', 5, Math.PI / 10)}${rays(10, 60, 60.1, 'var(--sun)', 7)}${rays(10, 14, 18, 'var(--soft)', 4, Math.PI / 10)}`,

  'birthday-corner-top': `<path fill="none" stroke="#fff" stroke-width="2.5" d="M-4 112Q70 92 112-4"/><path fill="var(--sun)" d="M2.6 110.0L21.2 102.5L20.1 126.7zM69.2 65.3L81.8 49.7L92.7 71.3z"/><path fill="#fff" d="M27.4 99.3L44.3 88.4L47.8 112.3zM85.9 44.0L96.5 26.9L109.8 47.1z"/><path fill="var(--soft)" d="M49.8 84.1L64.5 70.5L72.1 93.4zM99.9 20.8L108.9 2.9L124.1 21.7z"/>${sparkle(120, 62, 7)}${sparkle(72, 122, 5, '#fff')}`,

  'birthday-corner-bottom': `${balloon(64, 72, 'var(--soft)', 'c2 30 20 36 26 56')}${balloon(120, 50, 'var(--sun)', 'c0 40-18 40-20 80')}${balloon(98, 98, '#fff', 'c0 14 2 18 2 30')}${sparkle(26, 110, 7)}${sparkle(78, 24, 6, '#fff')}`,
}
