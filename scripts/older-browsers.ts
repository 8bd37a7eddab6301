import type { Plugin, Rule } from 'postcss'

/** Rewrites styles that the oldest web views don't know, or stops the build. */
export const olderBrowsers: Plugin = {
  postcssPlugin: 'older-browsers',
  Declaration(declaration) {
    const { prop, value, parent } = declaration
    // Unknown before iOS 18.2 and Chrome 121.
    if (prop === 'scrollbar-width' && value === 'none' && parent?.type === 'rule') {
      const selectors = (parent as Rule).selectors.map((one) => `${one}::-webkit-scrollbar`)
      const hidden = declaration.clone({ prop: 'display', value: 'none' })
      parent.cloneAfter({ selectors, nodes: [] }).append(hidden)
    }
    // iOS before 17.6 and Chrome before 115 ignore the whole declaration.
    if (/^(align|justify|place)-/.test(prop) && /\bsafe\b/.test(value)) {
      throw declaration.error('Older phones ignore "safe": centre by `margin: auto`')
    }
  },
}
