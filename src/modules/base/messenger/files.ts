/** The types of files that a message may contain. */
export const acceptableFileFormats: readonly string[] = [
  'image/bmp',
  'application/msword',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'application/epub+zip',
  'application/epub',
  'image/gif',
  'image/jfif',
  'image/jpeg',
  'image/png',
  'application/pdf',
  'application/vnd.ms-powerpoint',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  'image/svg',
  'image/svg+xml',
  'application/xml',
  'text/xml',
  'image/webp',
  'application/vnd.ms-excel',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
]
export const maxFiles = 5
export const maxFileSize = 100 * 1024 * 1024
