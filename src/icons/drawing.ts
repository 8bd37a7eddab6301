/** The path of a 24 × 24 icon, or a drawing with another size. */
export type Drawing = string | { width: number; height: number; viewBox?: string; data: string }

export interface IconDefinition {
  /** The natural size in pixels. */
  width: number
  height: number
  viewBox: string
  path?: string
  /** The content of the `svg` element, for icons that aren't a single path. */
  markup?: string
}

export function defineIcon(drawing: Drawing): IconDefinition {
  const { width, height, viewBox, data } =
    typeof drawing === 'string' ? { width: 24, height: 24, data: drawing } : drawing
  return {
    width,
    height,
    viewBox: viewBox ?? `0 0 ${width} ${height}`,
    ...(data.startsWith('<') ? { markup: data } : { path: data }),
  }
}
