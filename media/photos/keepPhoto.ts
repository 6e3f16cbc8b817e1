import { files } from '@/platform/files/files';
import { fileBytes, fileSize, withPicture } from '@/platform/files/pictures';
import { createPhotoKeeper } from './photoKeeping';

/** Copies a picked photo to `files.documents`, made smaller if need be, and gives the address of the copy. */
export const keepPhoto = createPhotoKeeper({ files, withPicture, fileSize, fileBytes });
