export { fileExtension, fileIconName, fileSize, isImageFile, type FileItem } from './file-item'
export { openFile } from './open-file'
