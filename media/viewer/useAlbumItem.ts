import { useEffect, useState } from 'react';
import { Image } from 'react-native';
import { chatFilePreviewUri } from '@/cloud/media/deviceMedia';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { mediaAnswer } from '@/domain/activities/answers';
import { DRAWING_SIZE, type DrawingStroke } from '@/media/drawing/drawingFormat';
import { pictureAddress } from '@/platform/files/pictureAddress';
import { photoOf, photos } from '@/ui/kit/photos';
import { usePictureFailure } from '@/ui/kit/usePictureFailure';
import type { Size } from './photoGeometry';

type Picture = {
  uri?: string | null;
  /** A photo that comes with the application. It also shows while `uri` can't be shown yet. */
  imageKey?: string | null;
  /** Shows in place of both photos. */
  drawing?: readonly DrawingStroke[] | null;
};

/** A string is somebody's answer to an activity. It shows only when the answer is a photo. */
export type AlbumItem = string | Picture;

function pictureOf(item: AlbumItem): Picture {
  if (typeof item !== 'string') return item;
  const answer = mediaAnswer(item);
  return answer?.kind === 'photo' ? { uri: answer.uri } : {};
}

function builtIn(key: string): string {
  const address = Object.hasOwn(photos, key) && pictureAddress(photoOf(key));
  if (!address) throw new Error('No such photo');
  return address;
}

async function addressOf(shown: string, imageKey: string): Promise<string> {
  if (!shown) return builtIn(imageKey);
  return shown.startsWith('brenta-file:') ? chatFilePreviewUri(shown) : shown;
}

/** What is known so far of the picture at `source`. `asked` is true once its size was looked up, even in vain. */
type Found = {
  source: string;
  address?: string;
  size?: Size;
  asked?: boolean;
  loaded?: boolean;
  failed?: boolean;
};

/** Finds out what a page of the album shows, and how large that is. */
export function useAlbumItem(item: AlbumItem) {
  const picture = pictureOf(item);
  const drawing = picture.drawing?.length ? picture.drawing : null;
  const uri = (!drawing && picture.uri) || '';
  const imageKey = (!drawing && picture.imageKey) || '';
  const shown = useCloudMediaUri(uri);
  const source = shown || imageKey;

  const [known, setKnown] = useState<Found>({ source });
  if (known.source !== source) setKnown({ source });

  const [unseen, onError] = usePictureFailure(known.address);

  useEffect(() => {
    if (!source) return;
    const learn = (news: Partial<Found>) => setKnown(learned(source, news));
    addressOf(shown, imageKey).then(
      (address) => {
        learn({ address });
        Image.getSize(
          address,
          (width, height) => learn({ size: { width, height }, asked: true }),
          () => learn({ asked: true }),
        );
      },
      () => learn({ failed: true }),
    );
  }, [source, shown, imageKey]);

  const unavailable = !drawing && (unseen || Boolean(known.failed) || !(uri || imageKey));
  return {
    drawing,
    address: known.address,
    size: drawing ? DRAWING_SIZE : known.size,
    unavailable,
    /** Whether the page can be shown. A picture has to be loaded before, and its size looked up. */
    ready: Boolean(drawing || unavailable || (known.loaded && (known.size || known.asked))),
    /** To be called when the picture has loaded. A browser doesn't give its size then. */
    loaded: (size?: Size) =>
      setKnown(
        learned(source, {
          loaded: true,
          ...(size?.width ? { size: { width: size.width, height: size.height } } : {}),
        }),
      ),
    failed: onError,
  };
}

/** Adds what has been found out about a source, unless the page shows another one by now. */
const learned = (source: string, news: Partial<Found>) => (known: Found) =>
  known.source === source ? { ...known, ...news } : known;
