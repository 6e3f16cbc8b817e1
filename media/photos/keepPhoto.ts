import { files } from '@/platform/files/files';
import { fileBytes, fileSize, withPicture } from '@/platform/files/pictures';
import { createPhotoKeeper } from './photoKeeping';

/** Copies a picked photo to where it stays, made smaller if need be, and gives its address there. */
export const keepPhoto = createPhotoKeeper({ files, withPicture, fileSize, fileBytes });
