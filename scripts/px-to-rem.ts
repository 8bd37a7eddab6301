/** Styles name font sizes in px. The app gets them in rem, so that they follow the browser's font size. */
export const pxToRem = {
  postcssPlugin: 'px-to-rem',
  Declaration(declaration: { prop: string; value: string }) {
    if (!/^(font|font-size|line-height|--qv-type-.+)$/.test(declaration.prop)) return
    declaration.value = declaration.value.replaceAll(
      /([\d.]+)px/g,
      (_, pixels) => `${Number(pixels) / 16}rem`,
    )
  },
}
