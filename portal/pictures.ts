import { portalModule, type Call } from './http'

/** Draws the pictures of the example data. */
export const pictures = portalModule()

pictures.get('/picture/:kind/:name', (c) => {
  const { kind, name } = c.req.param()
  const draw = drawings[kind]
  return draw ? svg(c, draw(name.replace(/\.svg$/, ''))) : c.notFound()
})

/** A landscape for any other name. */
export function drawnCover(c: Call, name: string) {
  const [, thing] = /^prize-(\w+)/.exec(name) ?? []
  return svg(c, thing ? prize(thing) : cover(name))
}

function svg(c: Call, picture: string) {
  return c.body(picture, 200, {
    'Content-Type': 'image/svg+xml',
    'Cache-Control': 'max-age=86400',
  })
}

const drawings: Record<string, (name: string) => string> = {
  face,
  cover,
  logo,
  badge,
  status,
  award,
}

function canvas(width: number, height: number, content: string, viewBox?: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${viewBox ?? `0 0 ${width} ${height}`}" width="${width}" height="${height}" preserveAspectRatio="xMidYMid slice">${content}</svg>`
}

/** Random numbers seeded by the name, so that a picture always looks the same. */
function dice(name: string) {
  let state = 2166136261
  for (const character of name) state = Math.imul(state ^ character.charCodeAt(0), 16777619)
  const next = () => {
    state = Math.imul(state ^ (state >>> 15), 2246822519) + 0x9e3779b9
    return ((state ^ (state >>> 13)) >>> 0) / 4294967296
  }
  return {
    between: (low: number, high: number) => Math.round(low + next() * (high - low)),
    pick: <T>(from: readonly T[]): T => from[Math.floor(next() * from.length)]!,
  }
}

const women = [1, 3, 4, 6, 12, 14, 17, 18, 20, 22, 24]

const hairOfWomen = [
  // Long
  (color: string) =>
    `<path d="M33 92c-5-18-3-50 6-60 10-11 32-11 42 0 9 10 11 42 6 60z" fill="${color}"/>`,
  // Bob
  (color: string) =>
    `<path d="M34 70c-4-16-1-34 7-41 10-9 28-9 38 0 8 7 11 25 7 41-1 4-10 4-12 0H46c-2 4-11 4-12 0z" fill="${color}"/>`,
  // Bun
  (color: string) =>
    `<circle cx="60" cy="19" r="10" fill="${color}"/><path d="M37 52c-3-20 8-31 23-31s26 11 23 31z" fill="${color}"/>`,
]
const hairOfMen = [
  // Short, parted
  (color: string) =>
    `<path d="M38 50c-4-17 5-29 21-29 17 0 27 11 23 29-3-4-4-9-5-12-10 1-22 0-30-5-4 4-7 10-9 17z" fill="${color}"/>`,
  // Curly
  (color: string) =>
    `<g fill="${color}"><path d="M39 47c-2-14 6-22 21-22s23 8 21 22c-3-7-8-10-21-10s-18 3-21 10z"/><circle cx="42" cy="37" r="7"/><circle cx="50" cy="28" r="9"/><circle cx="62" cy="26" r="9"/><circle cx="73" cy="30" r="8"/><circle cx="79" cy="39" r="7"/></g>`,
  // Cropped
  (color: string) =>
    `<path d="M39 47c-3-15 6-25 21-25s24 10 21 25c-2-8-6-12-21-12s-19 4-21 12z" fill="${color}"/>`,
]

function face(name: string): string {
  const { pick, between } = dice(`face ${name}`)
  const isWoman = women.includes(Number(name))
  const skin = pick(['#f3cfb3', '#eabf9f', '#dba883', '#f6d9c3'])
  const shade = pick(['#d99f7f', '#d29a78'])
  const hair = pick(['#3b2a24', '#5d3f2c', '#8a5a35', '#c08a4e', '#2b2b33', '#a4492f'])
  const wall = pick(['#cfe6e4', '#f7dfc8', '#dfe6f3', '#e6ecd3', '#f5d9d5', '#e5dcef'])
  const cloth = pick(['#0f7682', '#d98a3d', '#4a6fa5', '#7e5ba8', '#c9574c', '#3d5a50'])
  const style = isWoman ? pick(hairOfWomen) : pick(hairOfMen)
  const glasses =
    '<g fill="none" stroke="#2d3436" stroke-width="1.8"><circle cx="51" cy="52" r="6"/><circle cx="69" cy="52" r="6"/><path d="M57 52h6"/></g>'
  const fringe = `<path d="M40 46c1-14 9-21 20-21s19 7 20 21c-8-3-13-8-15-13-5 6-15 11-25 13z" fill="${hair}"/>`
  return canvas(
    120,
    120,
    `<rect width="120" height="120" fill="${wall}"/>
    ${isWoman ? style(hair) : ''}
    <path d="M18 120c2-27 18-35 42-35s40 8 42 35z" fill="${cloth}"/>
    <path d="M51 74h18v14c0 6-4 10-9 10s-9-4-9-10z" fill="${shade}"/>
    <path d="M40 49c0-15 8-23 20-23s20 8 20 23c0 17-9 30-20 30S40 66 40 49z" fill="${skin}"/>
    ${isWoman ? fringe : style(hair)}
    <g fill="#2d3436"><circle cx="51" cy="52" r="2.1"/><circle cx="69" cy="52" r="2.1"/></g>
    <path d="M53 ${between(64, 65)}c4 ${between(3, 6)} 10 ${between(3, 6)} 14 0" fill="none" stroke="#a8483f" stroke-width="2.2" stroke-linecap="round"/>
    ${between(0, 3) === 0 ? glasses : ''}`,
    '12 8 96 96',
  )
}

const skies = [
  ['#fbe3c9', '#f3b98f', '#3a8d92', '#1f6d76', '#124e57'],
  ['#d9eef0', '#a9d5d8', '#5fa8a6', '#3b8383', '#245f63'],
  ['#e8e4f5', '#c4b8e4', '#8d7cc0', '#6658a0', '#453b78'],
  ['#fdf0cf', '#f6cf86', '#dd8f55', '#b8653f', '#7f4230'],
  ['#e3f0df', '#b6d6ad', '#75a774', '#4d8357', '#315f40'],
  ['#dde8f7', '#aec7ea', '#6d94c9', '#4870a8', '#2d4d7e'],
] as const

/** A shore at some hour of the day. */
function cover(name: string): string {
  const { pick, between } = dice(name)
  const [high, low, ...land] = pick(skies)
  const ridges = land.map((color, index) => {
    const top = 210 + index * 62
    const bend = () => top + between(-46, 46)
    return `<path d="M0 ${bend()}C160 ${bend() - 30} 260 ${bend() + 30} 400 ${bend()}S660 ${bend()} 800 ${bend()}V450H0z" fill="${color}" fill-opacity=".86"/>`
  })
  return canvas(
    800,
    450,
    `<defs><linearGradient id="sky" x2="0" y2="1"><stop stop-color="${high}"/><stop offset="1" stop-color="${low}"/></linearGradient></defs>
    <rect width="800" height="450" fill="url(#sky)"/>
    <circle cx="${between(140, 660)}" cy="${between(90, 170)}" r="${between(34, 62)}" fill="#fff" fill-opacity=".72"/>
    ${ridges.join('')}`,
  )
}

/** Prizes of the shop. */
const things: Record<string, string> = {
  mug: '<rect x="120" y="110" width="130" height="180" rx="22" fill="#0f7682"/><path d="M250 150h22a34 34 0 0 1 0 90h-22" fill="none" stroke="#0f7682" stroke-width="18"/><rect x="120" y="96" width="130" height="26" rx="13" fill="#124e57"/><circle cx="185" cy="200" r="26" fill="#f0a442"/>',
  blanket:
    '<path d="M90 130h220v150a20 20 0 0 1-20 20H110a20 20 0 0 1-20-20z" fill="#d9776a"/><path d="M90 130h220v34H90z" fill="#b9584d"/><path d="M130 164v136M170 164v136M210 164v136M250 164v136" stroke="#f2c9bf" stroke-width="8"/>',
  headphones:
    '<path d="M110 220v-20a90 90 0 0 1 180 0v20" fill="none" stroke="#39425c" stroke-width="20"/><rect x="92" y="210" width="48" height="84" rx="20" fill="#6f5bb5"/><rect x="260" y="210" width="48" height="84" rx="20" fill="#6f5bb5"/>',
  umbrella:
    '<path d="M80 210a120 120 0 0 1 240 0c-20-16-40-16-60 0-20-16-40-16-60 0-20-16-40-16-60 0-20-16-40-16-60 0z" fill="#0f7682"/><path d="M200 82v206a22 22 0 0 1-44 0" fill="none" stroke="#39425c" stroke-width="11" stroke-linecap="round"/>',
  towels:
    '<rect x="100" y="230" width="200" height="50" rx="14" fill="#4aa79f"/><rect x="108" y="176" width="184" height="50" rx="14" fill="#8fcfcb"/><rect x="116" y="122" width="168" height="50" rx="14" fill="#f0a442"/>',
  tickets:
    '<g transform="rotate(-10 200 200)"><path d="M90 150h220v36a14 14 0 0 0 0 28v36H90v-36a14 14 0 0 0 0-28z" fill="#d9776a"/><path d="M240 156v88" stroke="#fff" stroke-width="6" stroke-dasharray="10 10"/></g>',
  backpack:
    '<path d="M160 110a40 40 0 0 1 80 0" fill="none" stroke="#39425c" stroke-width="14"/><rect x="120" y="110" width="160" height="190" rx="44" fill="#4c7d53"/><rect x="146" y="206" width="108" height="70" rx="14" fill="#2f5636"/><path d="M146 170h108" stroke="#cfe3c4" stroke-width="10"/>',
  notebook:
    '<rect x="120" y="96" width="150" height="206" rx="12" fill="#0f7682"/><path d="M144 96v206" stroke="#8fcfcb" stroke-width="8"/><path d="m300 120-14 150-8 20-8-20 6-150z" fill="#f0a442"/>',
  certificate:
    '<rect x="84" y="124" width="232" height="150" rx="14" fill="#fff"/><rect x="84" y="124" width="232" height="40" rx="14" fill="#6f5bb5"/><path d="M110 196h120M110 222h84" stroke="#c8cedb" stroke-width="10" stroke-linecap="round"/><circle cx="270" cy="226" r="24" fill="#f0a442"/>',
  candle:
    '<rect x="140" y="170" width="120" height="120" rx="16" fill="#f2c9bf"/><path d="M200 168v-26" stroke="#39425c" stroke-width="7"/><path d="M200 84c24 30 20 58 0 58s-24-28 0-58z" fill="#f0a442"/>',
  game: '<rect x="106" y="150" width="110" height="110" rx="20" fill="#d9776a"/><rect x="196" y="188" width="104" height="104" rx="20" fill="#0f7682"/><g fill="#fff"><circle cx="138" cy="182" r="10"/><circle cx="184" cy="228" r="10"/><circle cx="248" cy="240" r="11"/></g>',
  sun: '<circle cx="200" cy="200" r="60" fill="#f0a442"/><g stroke="#f0a442" stroke-width="16" stroke-linecap="round"><path d="M200 92v22M200 286v22M92 200h22M286 200h22M124 124l15 15M261 261l15 15M276 124l-15 15M139 261l-15 15"/></g>',
  gift: '<rect x="106" y="180" width="188" height="116" rx="12" fill="#6f5bb5"/><rect x="94" y="144" width="212" height="44" rx="10" fill="#8a7bc8"/><path d="M186 144h28v152h-28z" fill="#f0a442"/><path d="M200 144c-50-8-54-54-22-50 16 2 22 50 22 50s6-48 22-50c32-4 28 42-22 50" fill="none" stroke="#f0a442" stroke-width="12"/>',
}
const grounds = ['#dcefee', '#f5e6da', '#e6e2f4', '#e2efdc']

function prize(thing: string): string {
  const ground = grounds[thing.length % grounds.length]
  const drawing = things[thing] ?? things.gift
  return canvas(400, 400, `<rect width="400" height="400" fill="${ground}"/>${drawing}`)
}

function logo(): string {
  return canvas(
    232,
    48,
    `<rect width="48" height="48" rx="14" fill="#0f7682"/>
    <circle cx="24" cy="19" r="8" fill="#f0a442"/>
    <path d="M0 29c8-5 16-5 24 0s16 5 24 0v5a14 14 0 0 1-14 14H14A14 14 0 0 1 0 34z" fill="#8fcfcb"/>
    <text x="60" y="31" textLength="168" lengthAdjust="spacingAndGlyphs" font-family="system-ui, sans-serif" font-size="21" font-weight="700" fill="#124e57">Тёплый берег</text>`,
  )
}

const badgeShapes: Record<string, string> = {
  start: '<path d="M21 14h4v38h-4z" fill="#3d5a50"/><path d="M25 15l20 9-20 9z" fill="#0f7682"/>',
  mentor:
    '<circle cx="24" cy="22" r="7" fill="#d98a3d"/><circle cx="41" cy="27" r="5" fill="#b3671b"/><path d="M11 46c0-9 6-14 13-14s13 5 13 14z" fill="#d98a3d"/><path d="M39 46c0-5-1-8-3-11 7-3 14 2 14 11z" fill="#b3671b"/>',
  year: '<circle cx="32" cy="26" r="9" fill="#f0a442"/><path d="M10 40c7-5 15-5 22 0s15 5 22 0v6H10z" fill="#4a6fa5"/>',
  idea: '<path d="M32 12a14 14 0 0 0-8 25v5h16v-5a14 14 0 0 0-8-25z" fill="#e0a100"/><path d="M26 45h12v5H26z" fill="#8a6a10"/>',
  service:
    '<path d="M32 49C18 39 13 32 13 25a10 10 0 0 1 19-4 10 10 0 0 1 19 4c0 7-5 14-19 24z" fill="#d1493f"/>',
}

function badge(name: string): string {
  return canvas(64, 64, badgeShapes[name] ?? badgeShapes.start!)
}

const awardShapes: Record<string, [ground: string, shape: string]> = {
  thanks: [
    '#fbdcd8',
    '<path d="M32 47C20 39 16 33 16 27a8 8 0 0 1 16-3 8 8 0 0 1 16 3c0 6-4 12-16 20z" fill="#dc4c40"/>',
  ],
  team: [
    '#cfe9e6',
    '<circle cx="24" cy="25" r="6" fill="#0f7682"/><circle cx="41" cy="25" r="6" fill="#f0a442"/><path d="M13 46c0-9 5-13 11-13s11 4 11 13z" fill="#0f7682"/><path d="M30 46c0-9 5-13 11-13s11 4 11 13z" fill="#f0a442"/>',
  ],
  idea: [
    '#fdf0bd',
    '<path d="M32 14a12 12 0 0 0-7 22v5h14v-5a12 12 0 0 0-7-22z" fill="#f0b400"/><path d="M26 43h12v4H26z" fill="#8a6a10"/><path d="M32 6v4M12 26h4M48 26h4M18 12l3 3M46 12l-3 3" stroke="#f0b400" stroke-width="3" stroke-linecap="round"/>',
  ],
  hero: [
    '#ffe2b8',
    '<path d="m32 11 6.4 13.4 14.6 2-10.6 10.2 2.6 14.6L32 44.2l-13 7 2.6-14.6L11 26.4l14.6-2z" fill="#f08c00"/><path d="m32 19 4 8.4 9 1.3" fill="none" stroke="#fff" stroke-width="2.5" stroke-linecap="round" stroke-linejoin="round"/>',
  ],
  buoy: [
    '#d9e6f8',
    '<circle cx="32" cy="32" r="15" fill="none" stroke="#fff" stroke-width="10"/><circle cx="32" cy="32" r="15" fill="none" stroke="#dc4c40" stroke-width="10" stroke-dasharray="11.8 11.760" stroke-dashoffset="5.9"/>',
  ],
  slip: [
    '#e4e7ec',
    '<path d="M20 38a9 9 0 0 1 1-18 12 12 0 0 1 22 3 7.5 7.5 0 0 1 1 15z" fill="#7d8898"/><path d="m25 43-2 5M33 43l-2 5M41 43l-2 5" stroke="#4a6fa5" stroke-width="3" stroke-linecap="round"/>',
  ],
}

/** Awards. */
function award(name: string): string {
  const [ground, shape] = awardShapes[name] ?? awardShapes.thanks!
  return canvas(64, 64, `<circle cx="32" cy="32" r="32" fill="${ground}"/>${shape}`)
}

const statusShapes: Record<string, [color: string, shape: string]> = {
  vacation: [
    '#f0a442',
    '<circle cx="24" cy="20" r="7"/><path d="M10 32c5-3 9-3 14 0s9 3 14 0v4H10z"/>',
  ],
  home: ['#0f7682', '<path d="M24 11 10 23h4v13h20V23h4z"/>'],
  study: [
    '#7e5ba8',
    '<path d="m24 13-15 7 15 7 15-7z"/><path d="M15 26v6c5 4 13 4 18 0v-6l-9 4z"/>',
  ],
  trip: ['#4a6fa5', '<path d="M11 18h26v17H11z"/><path d="M19 18v-5h10v5h-3v-2h-4v2z"/>'],
  focus: ['#d1493f', '<path d="M12 21h24v6H12z"/>'],
}

function status(name: string): string {
  const [color, shape] = statusShapes[name] ?? statusShapes.focus!
  return canvas(
    48,
    48,
    `<circle cx="24" cy="24" r="24" fill="${color}"/><g fill="#fff">${shape}</g>`,
  )
}
