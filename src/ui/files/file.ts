export {
  fileExtension,
  fileIconName,
  fileSize,
  isImageFile,
  isViewableImage,
  type FileItem,
} from './file-item'
export { openFile, type OpenFileOptions } from './open-file'
export {
  imageMimeTypes,
  validateFiles,
  validFileFormats,
  type FileValidationOptions,
  type FileValidationResult,
} from './validate-files'
