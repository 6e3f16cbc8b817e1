import { keepPhoto } from '@/media/photos/keepPhoto';
import { files } from '@/platform/files/files';
import { withPicture } from '@/platform/files/pictures';
import { type AvatarCrop, avatarCropRect } from './avatarCrop';

/** The width and height of the saved picture, in pixels. */
const EDGE = 512;

/**
 * Cuts out the part of the picture that the crop editor shows, saves it on the device, and gives its address there.
 *
 * @param side the width of the editor's round window, in points
 */
export async function saveAvatarCrop(uri: string, crop: AvatarCrop, side: number): Promise<string> {
  const cut = await withPicture(uri, (picture) =>
    picture.encode({
      crop: avatarCropRect(crop, picture, side),
      size: { width: EDGE, height: EDGE },
      type: 'image/jpeg',
      quality: 0.88,
    }),
  );
  try {
    return await keepPhoto({ uri: cut, mimeType: 'image/jpeg' });
  } finally {
    await files.remove(cut);
  }
}
