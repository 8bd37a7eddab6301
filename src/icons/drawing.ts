/** Path data on a grid of 24, or a drawing with a box of its own. */
export type Drawing = string | { width: number; height: number; viewBox?: string; data: string }

export interface IconDefinition {
  /** The natural size in pixels. */
  width: number
  height: number
  viewBox: string
  /** Most icons are one path; drawing it needs no parser. */
  path?: string
  /** What else stands inside the `svg` element. */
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
