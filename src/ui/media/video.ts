const youtubeId =
  /(?:youtu\.be\/|youtube\.com\/(?:embed\/|v\/|watch\?(?:[^#\s]*&)?v=))([^"&?/\s]{11})/i

/** The still of a YouTube video by its link; other videos have none. */
export function videoPreview(link: string): string | undefined {
  const id = youtubeId.exec(link)?.[1]
  return id && `https://img.youtube.com/vi/${id}/0.jpg`
}
