/**
 * Letters follow the size that people have set in their browser: the styles name it in pixels, browsers
 * get it in "rem".
 */
export const scalableLetters = {
  postcssPlugin: 'scalable-letters',
  Declaration(declaration: { prop: string; value: string }) {
    if (!/^(font|font-size|line-height|--qv-type-.+)$/.test(declaration.prop)) return
    declaration.value = declaration.value.replaceAll(
      /([\d.]+)px/g,
      (_, pixels) => `${Number(pixels) / 16}rem`,
    )
  },
}
