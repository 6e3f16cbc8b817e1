import { useContext, useEffect, useRef, useState } from 'react';
import { type AvatarCrop, type AvatarPhotoDraft, INITIAL_AVATAR_CROP } from '@/media/crop/avatarCrop';
import { saveAvatarCrop } from '@/media/crop/saveAvatarCrop';
import { keepPhoto } from '@/media/photos/keepPhoto';
import { photoProblem } from '@/media/photos/photoKeeping';
import { photoPicker } from '@/platform/files/photoPicker';
import { withPicture } from '@/platform/files/pictures';
import { useLatest } from '@/platform/running/useLatest';
import { usePlace, useUnfinished } from '@/platform/views/coveringWindows';
import { BrowserBackActive } from '@/ui/viewport/useBrowserBack';

/** The assumed side length of the crop window, until the window has been measured. */
const SIDE = 240;

export type CropImage = Pick<AvatarPhotoDraft, 'uri' | 'width' | 'height'>;

type Options = {
  photo: string | undefined;
  photoDraft?: AvatarPhotoDraft;
  /** The person crops the picture on the page. If false, the phone's own picker makes it square. */
  crops: boolean;
  /** The caller is saving. Until that ends, `pick` does nothing. */
  busy: boolean;
  onError: (text: string) => void;
  onSaved: (photo: string) => void;
  onPhotoDraftChange?: (draft: AvatarPhotoDraft) => void;
};

/**
 * Picks a photo and crops it, one operation at a time. A result that comes after the person has left the page is
 * dropped without a message.
 */
export function usePhotoForm(options: Options) {
  const { crops, busy, photoDraft } = options;
  const [photo, setPhoto] = usePlace('own photo', options.photo);
  useUnfinished(() => !crops && photo !== options.photo);
  const [image, setImage] = useState<CropImage | undefined>(crops ? photoDraft : undefined);
  const [working, setWorking] = useState(false);
  const crop = useRef<{ crop: AvatarCrop; side: number }>({ crop: INITIAL_AVATAR_CROP, side: SIDE });

  const active = useContext(BrowserBackActive);
  const latest = useLatest(() => ({ ...options, active }));
  const operation = useRef({ number: 0, running: false });
  useEffect(
    () => () => {
      operation.current.number += 1;
    },
    [],
  );

  /** Does the work unless something is running already. `current` tells it whether its result is still wanted. */
  async function alone<T>(failure: string, work: (current: () => boolean) => Promise<T>) {
    const run = operation.current;
    if (run.running) return undefined;
    run.running = true;
    run.number += 1;
    const { number } = run;
    const current = () => run.number === number && latest().active;
    setWorking(true);
    options.onError('');
    const result = await work(current).catch((error) => {
      if (current()) latest().onError(photoProblem(error, failure));
      return undefined;
    });
    run.running = false;
    if (run.number === number) setWorking(false);
    return result;
  }

  async function pick(source: 'camera' | 'library' = 'library') {
    if (busy) return;
    await alone('Не получилось добавить фото. Можно продолжить без него.', async (current) => {
      if (source === 'camera') {
        const allowed = await photoPicker.allowCamera();
        if (!current()) return;
        if (!allowed) {
          latest().onError('Разреши доступ к камере в настройках, чтобы сделать фото.');
          return;
        }
      }
      const picked = await photoPicker.pick(source, { square: !crops, front: true });
      if (!picked || !current()) return;
      const uri = await keepPhoto(picked);
      if (!crops) {
        if (current()) setPhoto(uri);
        return;
      }
      const size = await withPicture(uri, async ({ width, height }) => ({ width, height }));
      if (!current()) return;
      crop.current = { crop: INITIAL_AVATAR_CROP, side: SIDE };
      setImage({ uri, ...size });
      latest().onPhotoDraftChange?.({ uri, ...size, ...crop.current });
    });
  }

  /** Crops the picture, if there is one, and answers whether the person has a photo now. */
  async function saveCrop(): Promise<boolean> {
    if (!image) return Boolean(photo);
    const saved = await alone('Не получилось сохранить фото. Попробуй ещё раз.', async (current) => {
      const address = await saveAvatarCrop(image.uri, crop.current.crop, crop.current.side);
      if (!current()) return false;
      setPhoto(address);
      latest().onSaved(address);
      return true;
    });
    return saved ?? false;
  }

  const follow = (next: AvatarCrop, side: number) => {
    crop.current = { crop: next, side };
  };

  return { photo, image, working, follow, pick, saveCrop };
}
