interface Pose {
  /** Looks to the right; x is then its right edge. */
  right?: boolean
  /** Turns wing and tail, in degrees; the mark's own bird has 0. */
  tail?: number
  legs?: boolean
  /** Eyes closed with joy. */
  happy?: boolean
}

/** The bird of the app's mark, in a box of 48 times the scale; standing, its feet are at 44. */
export function bird(x: number, y: number, scale: number, pose: Pose = {}): string {
  const { right = false, tail = -24, legs = true, happy = false } = pose
  const turn = `transform="rotate(${tail} 24 21)"`
  return `<g transform="matrix(${right ? -scale : scale} 0 0 ${scale} ${x} ${y})">${
    legs ? '<path fill="none" stroke="var(--sun)" stroke-width="2" d="M21 37v7m7-7v7"/>' : ''
  }<path fill="var(--deep)" ${turn} d="m32 23 15 14.5-8 1.5-1.5 8L23 32z"/><path fill="var(--sun)" d="m6.5 14-6 6.5 7.5 3z"/><circle fill="var(--main)" cx="24" cy="21" r="18.5"/><path fill="var(--shade)" d="${right ? 'M13.1 6.1A18.5 18.5 0 1 0 38.9 31.9 18.5 18.5 0 0 1 13.1 6.1' : 'M34.9 6.1a18.5 18.5 0 1 1-25.8 25.8A18.5 18.5 0 0 0 34.9 6.1'}"/><path fill="#fff" ${turn} d="M35 32.5h-9.5a9.5 9.5 0 1 1 9.5-9.5z"/>${
    happy
      ? '<path fill="none" stroke="#fff" stroke-width="1.8" stroke-linecap="round" d="M10 15.2a3.2 3.2 0 0 1 6.2-.8"/>'
      : '<circle fill="#fff" cx="13.2" cy="14.3" r="2.4"/>'
  }</g>`
}

/** The round window through which every scene is seen. */
export const sky = '<circle fill="var(--mist)" cx="120" cy="100" r="88"/>'

/** The lower part of the window, from a height down; a rise makes a hill of it. */
export function ground(y: number, rise = 0, colour = 'var(--pale)'): string {
  const half = Math.sqrt(88 ** 2 - (y - 100) ** 2)
  const [left, right] = [120 - half, 120 + half].map((x) => Math.round(x * 10) / 10)
  return `<path fill="${colour}" d="M${left} ${y}Q120 ${y - 2 * rise} ${right} ${y}A88 88 0 0 1 ${left} ${y}"/>`
}

/** The side of a round thing that lies away from the light. */
export function dusk(x: number, y: number, r: number, depth = r / 9): string {
  const far = Math.sqrt(r ** 2 - depth ** 2)
  const [out, across] = [(far + depth) / Math.SQRT2, (far - depth) / Math.SQRT2]
  const point = (dx: number, dy: number) => `${(x + dx).toFixed(1)} ${(y + dy).toFixed(1)}`
  const [from, to] = [point(across, -out), point(-out, across)]
  return `<path fill="var(--shade)" d="M${from}A${r} ${r} 0 1 1 ${to}A${r} ${r} 0 0 0 ${from}"/>`
}

/** What a standing thing casts on the ground; the light comes from the upper left. */
export const shadow = (x: number, y: number, rx: number, ry = 5) =>
  `<ellipse fill="var(--shade)" cx="${x}" cy="${y}" rx="${rx}" ry="${ry}"/>`

export const sparkle = (x: number, y: number, r: number, colour = 'var(--sun)') =>
  `<path fill="${colour}" d="M${x} ${y - r}q0 ${r} ${r} ${r}-${r} 0-${r} ${r} 0-${r}-${r}-${r} ${r} 0 ${r}-${r}"/>`

/** A star of five points, each with a lit and a shaded side, as on old maps. */
export function mapStar(x: number, y: number, r: number): string {
  const point = (length: number, turn: number) =>
    `${(x + length * Math.sin(turn)).toFixed(1)} ${(y - length * Math.cos(turn)).toFixed(1)}`
  const fifth = (2 * Math.PI) / 5
  const sides = (from: number) =>
    [0, 1, 2, 3, 4]
      .map((i) => `M${x} ${y}L${point(r, i * fifth)}L${point(r * 0.48, (i + from) * fifth)}z`)
      .join('')
  return `<path fill="var(--glow)" d="${sides(-0.5)}"/><path fill="var(--sun)" d="${sides(0.5)}"/>`
}

/** A five-pointed star with soft corners. */
export function star(x: number, y: number, r: number, colour = 'var(--sun)'): string {
  const points = Array.from({ length: 10 }, (_, i) => {
    const [length, angle] = [i % 2 ? r * 0.52 : r, (i * Math.PI) / 5]
    return `${(x + length * Math.sin(angle)).toFixed(1)} ${(y - length * Math.cos(angle)).toFixed(1)}`
  })
  return `<path fill="${colour}" stroke="${colour}" stroke-width="${r / 5}" stroke-linejoin="round" d="M${points.join('L')}z"/>`
}
