interface Pose {
  /** Looks to the right; `x` is its right edge then. */
  right?: boolean
  /** Angle of wing and tail in degrees; 0 as in the logo. */
  tail?: number
  legs?: boolean
  /** Eyes closed with joy. */
  happy?: boolean
  /** The wing beats above the back. */
  flies?: boolean
}

/** The logo's bird in a box of 48 × `scale`. Its feet are at 44. */
export function bird(x: number, y: number, scale: number, pose: Pose = {}): string {
  const { right = false, tail = -24, legs = true, happy = false, flies = false } = pose
  const turn = `transform="rotate(${tail} 24 21)"`
  return `<g transform="matrix(${right ? -scale : scale} 0 0 ${scale} ${x} ${y})">${
    legs ? '<path fill="none" stroke="var(--sun)" stroke-width="2" d="M21 37v7m7-7v7"/>' : ''
  }<path fill="var(--deep)" ${turn} d="m32 23 15 14.5-8 1.5-1.5 8L23 32z"/><path fill="var(--sun)" d="m6.5 14-6 6.5 7.5 3z"/><circle fill="var(--main)" cx="24" cy="21" r="18.5"/><path fill="var(--shade)" d="${right ? 'M13.1 6.1A18.5 18.5 0 1 0 38.9 31.9 18.5 18.5 0 0 1 13.1 6.1' : 'M34.9 6.1a18.5 18.5 0 1 1-25.8 25.8A18.5 18.5 0 0 0 34.9 6.1'}"/>${
    flies
      ? '<path fill="var(--soft)" d="M21 22C20 8 30-2 45-6c2 13-3 26-14 30-5 1.7-9.5 1-10-2"/>'
      : `<path fill="#fff" ${turn} d="M35 32.5h-9.5a9.5 9.5 0 1 1 9.5-9.5z"/>`
  }${
    happy
      ? '<path fill="none" stroke="#fff" stroke-width="1.8" stroke-linecap="round" d="M10 15.2a3.2 3.2 0 0 1 6.2-.8"/>'
      : '<circle fill="#fff" cx="13.2" cy="14.3" r="2.4"/>'
  }</g>`
}

/** A hat for a bird at the same place and scale. */
export const partyHat = (x: number, y: number, scale: number) =>
  `<g transform="translate(${x} ${y}) scale(${scale})"><path fill="var(--sun)" d="m12 6.6 4.7-21.5L32 1a19 19 0 0 0-20 5.6"/><path fill="var(--glow)" d="m14.3-3.7 1.3-6L26-4.7l3.8 3.5z"/><circle fill="var(--soft)" cx="16.4" cy="-15.4" r="3.3"/></g>`

/** A balloon and the path of its string. */
export const balloon = (x: number, y: number, colour: string, string: string) =>
  `<path fill="none" stroke="var(--deep)" stroke-width="2.5" d="M${x} ${y + 26}${string}"/><path fill="${colour}" d="m${x - 6} ${y + 32} 6-9 6 9z"/><ellipse fill="${colour}" cx="${x}" cy="${y}" rx="21" ry="26"/><path fill="none" stroke="#fff" stroke-opacity=".7" stroke-width="4" stroke-linecap="round" d="M${x - 12} ${y - 3}a14 17 0 0 1 6-12"/>`

/** A cake with a candle, on the ground at y = 166. */
export const cake =
  '<path fill="var(--soft)" d="M66 130h108v30a6 6 0 0 1-6 6H72a6 6 0 0 1-6-6z"/><path fill="#fff" d="M66 122a6 6 0 0 1 6-6h96a6 6 0 0 1 6 6v10a9 9 0 0 1-18 0 9 9 0 0 1-18 0 9 9 0 0 1-18 0 9 9 0 0 1-18 0 9 9 0 0 1-18 0 9 9 0 0 1-18 0z"/><path fill="var(--main)" d="M86 90h68v26H86z"/><path fill="var(--pale)" d="M86 84a6 6 0 0 1 6-6h56a6 6 0 0 1 6 6v8a8.5 8.5 0 0 1-17 0 8.5 8.5 0 0 1-17 0 8.5 8.5 0 0 1-17 0 8.5 8.5 0 0 1-17 0z"/><path fill="var(--shade)" d="M142 78h6a6 6 0 0 1 6 6v32h14a6 6 0 0 1 6 6v38a6 6 0 0 1-6 6h-12v-50h-14z"/><path fill="#fff" d="M116 50h8v28h-8z"/><path fill="var(--soft)" d="m116 58 8-6v6l-8 6zm0 12 8-6v6l-8 6z"/><circle fill="var(--glow)" cx="120" cy="36" r="17"/><path fill="var(--sun)" d="M120 22c6 8 8 11 8 16a8 8 0 0 1-16 0c0-5 2-8 8-16"/>'

/** The round background of all scenes. */
export const sky = '<circle fill="var(--mist)" cx="120" cy="100" r="88"/>'

/** The ground in the round background, below `y`. `rise` makes it a hill. */
export function ground(y: number, rise = 0): string {
  const half = Math.sqrt(88 ** 2 - (y - 100) ** 2)
  const [left, right] = [120 - half, 120 + half].map((x) => Math.round(x * 10) / 10)
  return `<path fill="var(--pale)" d="M${left} ${y}Q120 ${y - 2 * rise} ${right} ${y}A88 88 0 0 1 ${left} ${y}"/>`
}

/** The shaded side of a circle. */
export function dusk(x: number, y: number, r: number): string {
  const depth = r / 9
  const far = Math.sqrt(r ** 2 - depth ** 2)
  const [out, across] = [(far + depth) / Math.SQRT2, (far - depth) / Math.SQRT2]
  const point = (dx: number, dy: number) => `${(x + dx).toFixed(1)} ${(y + dy).toFixed(1)}`
  const [from, to] = [point(across, -out), point(-out, across)]
  return `<path fill="var(--shade)" d="M${from}A${r} ${r} 0 1 1 ${to}A${r} ${r} 0 0 0 ${from}"/>`
}

/** A shadow on the ground, with light from the upper left. */
export function shadow(x: number, y: number, rx: number, ry = 5): string {
  const points = Array.from({ length: 32 }, (_, i) => {
    const [across, down] = [
      x + rx * Math.cos((i * Math.PI) / 16),
      y + ry * Math.sin((i * Math.PI) / 16),
    ]
    // Ends at the edge of the round background.
    const edge = Math.sqrt(88 ** 2 - (down - 100) ** 2)
    return `${Math.min(Math.max(across, 120 - edge), 120 + edge).toFixed(1)} ${down.toFixed(1)}`
  })
  return `<path fill="var(--shade)" d="M${points.join('L')}z"/>`
}

export const sparkle = (x: number, y: number, r: number, colour = 'var(--sun)') =>
  `<path fill="${colour}" d="M${x} ${y - r}q0 ${r} ${r} ${r}-${r} 0-${r} ${r} 0-${r}-${r}-${r} ${r} 0 ${r}-${r}"/>`

/** A five-pointed star whose points have a light and a dark side. */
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
