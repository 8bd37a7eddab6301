import type { Plugin, Rule } from 'postcss'

/** What the oldest web views don't know of the styles is said in their way, or stops the build. */
export const olderBrowsers: Plugin = {
  postcssPlugin: 'older-browsers',
  Declaration(declaration) {
    const { prop, value, parent } = declaration
    // Before iOS 18.2 and Chrome 121.
    if (prop === 'scrollbar-width' && value === 'none' && parent?.type === 'rule') {
      const selectors = (parent as Rule).selectors.map((one) => `${one}::-webkit-scrollbar`)
      const hidden = declaration.clone({ prop: 'display', value: 'none' })
      parent.cloneAfter({ selectors, nodes: [] }).append(hidden)
    }
    // Before iOS 17.6 and Chrome 115 the whole line counts for nothing.
    if (/^(align|justify|place)-/.test(prop) && /\bsafe\b/.test(value)) {
      throw declaration.error('Older phones know no "safe": `margin: auto` centres as well')
    }
  },
}
