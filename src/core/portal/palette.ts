/** Colours by name, each for the CSS variable "--" + name. */
export type ColorTable = Record<string, string>

type Channels = [red: number, green: number, blue: number, alpha?: number]

const rgba = (rgb: string, alpha = 1) => `rgba(${rgb},${alpha})`

/** The same shades of a colour as on the portal's own pages. */
function shades(name: string, color: Channels): ColorTable {
  const [red, green, blue] = color
  const rgb = `${red},${green},${blue}`
  const lighter = (channel: number) => Math.floor(channel + (255 - channel) * 0.15 + 0.5)
  const darker = (channel: number) => Math.floor(channel * 0.9 + 0.5)
  const hover = `${lighter(red)},${lighter(green)},${lighter(blue)}`
  const active = `${darker(red)},${darker(green)},${darker(blue)}`
  return {
    [`${name}_medium`]: rgba(rgb, 0.5),
    [`${name}_hover`]: rgba(hover),
    [`${name}_active`]: rgba(active),
    [`light_${name}`]: rgba(rgb, 0.2),
    [`light_${name}_hover`]: rgba(hover, 0.15),
    [`light_${name}_active`]: rgba(active, 0.3),
  }
}

function table(base: Record<string, Channels>, extra: Record<string, ColorTable> = {}): ColorTable {
  const names = Object.entries(base)
  return Object.assign(
    Object.fromEntries(
      names.map(([name, [red, green, blue, alpha]]) => [
        name,
        rgba(`${red},${green},${blue}`, alpha),
      ]),
    ),
    ...names.map(([name, color]) => extra[name] ?? shades(name, color)),
  ) as ColorTable
}

const white: Channels = [255, 255, 255]

export const defaultColors = () =>
  table({
    red: [232, 87, 83],
    green: [28, 207, 132],
    blue: [72, 96, 244],
    orange: [255, 197, 21],
    purple: [155, 81, 224],
    m_background: [244, 244, 244],
    m_text: [17, 17, 17],
    m_text_mouseover: [72, 96, 244],
    m_icon: [141, 145, 156],
    m_icon_mouseover: [72, 96, 244],
    m_item_mouseover: [72, 96, 244, 0.1],
    dummy_first: [236, 240, 245],
    dummy_second: [201, 207, 217],
    nextstep_background: [72, 96, 244],
    nextstep_color: white,
    dayquestion_background: [72, 96, 244, 0.2],
    dayquestion_color: [72, 96, 244],
    banner_button: [232, 87, 83],
    auth_button: [72, 96, 244],
    auth_text: [66, 66, 66],
    king: [72, 96, 244],
    auth_background1: [255, 231, 231],
    auth_background2: [195, 244, 234],
    auth_background3: [187, 226, 150],
    auth_background4: [189, 220, 236],
  })

const quiet: Channels = [198, 189, 182]
const sea: Channels = [70, 102, 166]

export const darkColors = () =>
  table(
    {
      blue: sea,
      red: [192, 91, 91],
      green: [81, 182, 133],
      orange: [0, 0, 0],
      purple: [144, 99, 171],
      m_background: [74, 67, 65],
      m_text: quiet,
      m_text_mouseover: white,
      m_icon: quiet,
      m_icon_mouseover: white,
      m_item_mouseover: [198, 189, 182, 0.3],
      dummy_first: [145, 130, 119],
      dummy_second: quiet,
      banner_button: sea,
      nextstep_background: [50, 40, 35],
      nextstep_color: white,
      dayquestion_background: sea,
      dayquestion_color: white,
      dayquestion_icon: [173, 197, 222],
      king: sea,
      auth_button: [192, 91, 91],
      auth_button_text: white,
      auth_text: white,
      auth_link: [233, 233, 233],
      auth_background1: [69, 56, 52],
      auth_background2: [187, 165, 159],
      auth_background3: [100, 97, 96],
      auth_background4: [69, 56, 52],
    },
    {
      // Its shades differ in opacity only.
      m_item_mouseover: {
        m_item_mouseover_medium: 'rgba(198,189,182,0.5)',
        m_item_mouseover_hover: 'rgba(198,189,182,0.22999999999999998)',
        m_item_mouseover_active: 'rgba(198,189,182,0.4)',
        light_m_item_mouseover: 'rgba(198,189,182,0.2)',
        light_m_item_mouseover_hover: 'rgba(198,189,182,0.15)',
        light_m_item_mouseover_active: 'rgba(198,189,182,0.3)',
      },
      auth_button_text: {
        ...shades('auth_button_text', white),
        auth_text_invert: 'rgb(0,0,0,1)',
      },
    },
  )

/** The colours as a style sheet, without values that could break out of their declaration. */
export function cssVariables(colors: ColorTable): string {
  const lines = Object.entries(colors)
    .filter(([name, color]) => /^[\w-]+$/.test(name) && color && !/[;{}<>]/.test(color))
    .map(([name, color]) => `--${name}:${color};\n`)
  return `:root {\n${lines.join('')}}`
}
