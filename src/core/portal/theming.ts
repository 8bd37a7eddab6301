import { defineStore } from 'pinia'
import { build } from '@/core/build'
import { cssVariables, darkColors, defaultColors, type ColorTable } from './palette'

interface Theme {
  name: string
  title: string
  colors: ColorTable
}

/** The portal's colours, logos and texts for the app. */
export const useThemingStore = defineStore('theming', {
  persist: true,
  scope: 'device',
  state: () => ({
    menu: 'sidebar' as 'sidebar' | 'footer',
    logo: '',
    authLogo: '',
    wallpaper: '',
    supportEmail: build.supportEmail as string,
    authText: '',
    ymCounter: '' as string | number,
    cssVars: '',
    activeThemeName: 'corp',
    /** Replace the colours of the first theme. */
    corpColors: null as ColorTable | null,
  }),
  getters: {
    themeList: ({ corpColors }): Theme[] => [
      { name: 'corp', title: 'Корпоративная', colors: corpColors ?? defaultColors() },
      { name: 'quorvane', title: 'Кворвейн', colors: defaultColors() },
      { name: 'dark', title: 'Тёмная', colors: darkColors() },
    ],
  },
  actions: {
    setMenu(menu: 'sidebar' | 'footer') {
      this.menu = menu
    },
    setActiveThemeByName(name: string) {
      this.activeThemeName = name
    },
    setCorpColors(colors: ColorTable) {
      if (Object.keys(colors).length > 0) this.corpColors = colors
    },
    generateCssVars() {
      const theme = this.themeList.find(({ name }) => name === this.activeThemeName)
      if (theme) this.cssVars = cssVariables(theme.colors)
    },
  },
})
