import { keepPhoto } from '@/media/photos/keepPhoto';
import { files } from '@/platform/files/files';
import { withPicture } from '@/platform/files/pictures';
import { type AvatarCrop, avatarCropRect } from './avatarCrop';

/** Of the kept picture, in pixels. */
const EDGE = 512;

/** Cuts out what the window shows, and gives the address at which it stays. */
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
