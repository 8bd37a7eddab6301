import type { Language, Texts } from './texts'

/** The portal's settings. */
export interface PortalSettings {
  company: string
  /** New address of a portal that has moved; the old one only returns it. */
  movedTo: string
  supportEmail: string
  /** HTML over the sign-in form. */
  greeting: Texts
  langs: Language[]
  locale: Language
  /** "mobile" asks for a phone number in place of a login. */
  loginField: string
  loginFieldText: Texts
  oauthProvider: { key: string; name: string; required: boolean } | null
  /** The app's URL scheme, which gets the token after a sign-in. */
  appScheme: string
  passwordSettings: Record<string, number>
  passwordRecovery: boolean
  /** The settings page asks for the current password before a change. */
  asksCurrentPassword: boolean
  passwordChangeDays: number
  telegramBot: string
  pdfDownload: boolean
  /** Closed modules, by the portal's names. */
  closedModules: string[]
  analyticsCounter: string
  /** HTML that the company adds to the app's pages. */
  mobileScripts: string
  colors: Record<string, string>
}

type Color = [red: number, green: number, blue: number, alpha?: number]

const sea: Color = [15, 118, 130]
const white: Color = [255, 255, 255]

const colors: Record<string, Color> = {
  red: [209, 73, 63],
  green: [31, 143, 95],
  blue: sea,
  orange: [240, 164, 66],
  purple: [126, 91, 168],
  m_background: [246, 247, 246],
  m_text: [23, 33, 36],
  m_text_mouseover: sea,
  m_icon: [116, 132, 136],
  m_icon_mouseover: sea,
  m_item_mouseover: [15, 118, 130, 0.1],
  dummy_first: [52, 138, 150],
  dummy_second: [18, 84, 96],
  nextstep_background: sea,
  nextstep_color: white,
  dayquestion_background: [15, 118, 130, 0.14],
  dayquestion_color: sea,
  banner_button: [209, 73, 63],
  auth_button: sea,
  auth_text: [42, 54, 57],
  king: [240, 164, 66],
  auth_background1: [252, 236, 220],
  auth_background2: [214, 238, 236],
  auth_background3: [232, 241, 214],
  auth_background4: [210, 228, 238],
}

/** Every colour with six shades. */
function colorTable(): Record<string, string> {
  const rgba = ([red, green, blue]: Color, alpha = 1) => `rgba(${red},${green},${blue},${alpha})`
  const table = Object.fromEntries(
    Object.entries(colors).map(([name, color]) => [name, rgba(color, color[3])]),
  )
  for (const [name, color] of Object.entries(colors)) {
    const [red, green, blue] = color
    const lighter = (channel: number) => Math.round(channel + (255 - channel) * 0.15)
    const darker = (channel: number) => Math.round(channel * 0.9)
    const hover: Color = [lighter(red), lighter(green), lighter(blue)]
    const active: Color = [darker(red), darker(green), darker(blue)]
    table[`${name}_medium`] = rgba(color, 0.5)
    table[`${name}_hover`] = rgba(hover)
    table[`${name}_active`] = rgba(active)
    table[`light_${name}`] = rgba(color, 0.2)
    table[`light_${name}_hover`] = rgba(hover, 0.15)
    table[`light_${name}_active`] = rgba(active, 0.3)
  }
  return table
}

export function exampleSettings(): PortalSettings {
  return {
    company: 'Тёплый берег',
    movedTo: '',
    supportEmail: 'help@bereg.example',
    greeting: {
      ru: 'Добро пожаловать на «Тёплый берег»',
      en: 'Welcome to Tyoply Bereg',
      ky: '«Тёплый берег» порталына кош келиңиз',
      uz: 'Tyoply Bereg portaliga xush kelibsiz',
    },
    langs: ['ru', 'en', 'ky', 'uz'],
    locale: 'ru',
    loginField: 'email',
    loginFieldText: {
      ru: 'Почта или логин',
      en: 'Email or login',
      ky: 'Почта же логин',
      uz: 'Pochta yoki login',
    },
    oauthProvider: null,
    appScheme: 'com.quorvane.veltrano:',
    passwordSettings: { minLength: 8, requireDigits: 1, requireUppercase: 1, requireLowercase: 1 },
    passwordRecovery: true,
    asksCurrentPassword: true,
    passwordChangeDays: 90,
    telegramBot: '',
    pdfDownload: true,
    closedModules: [],
    analyticsCounter: '',
    mobileScripts: '',
    colors: colorTable(),
  }
}
