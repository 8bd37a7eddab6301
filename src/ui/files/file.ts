export { fileExtension, fileIconName, fileSize, isImageFile, type FileItem } from './file-item'
export { openFile } from './open-file'
export {
  imageMimeTypes,
  validateFiles,
  validFileFormats,
  type FileValidationOptions,
} from './validate-files'
