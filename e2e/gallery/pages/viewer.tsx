/*
 * Opens the photo viewer in two ways: from a thumbnail, with a short album of mixed kinds of
 * items, and from a button, with a thousand photos. Both set the same `open` state, which mounts
 * the viewer; closing clears it.
 */
import { useRef, useState } from 'react';
import { Pressable, type View } from 'react-native';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { measurePhotoOrigin } from '@/media/viewer/measurePhotoOrigin';
import { type AlbumItem, type PhotoOrigin, PhotoViewer } from '@/media/viewer/PhotoViewer';
import { Button } from '@/ui/kit/Button';
import { Photo } from '@/ui/kit/Photo';
import { photos } from '@/ui/kit/photos';
import { Txt } from '@/ui/kit/Txt';

const heart = 'M160 230C40 150 80 50 160 110C240 50 280 150 160 230';
/**
 * Covers a bundled photo, a drawing given as colour and path pairs, and an address whose data is
 * no picture, between items that do load.
 */
const few: AlbumItem[] = [
  { imageKey: 'cabin' },
  { drawing: ['#412329|M0 0H320V300H0Z', `#E6BC87|${heart}`] },
  { uri: 'data:image/png;base64,broken' },
  { imageKey: 'city' },
];
const keys = Object.keys(photos);
/**
 * The bundled photos repeat in turn: with 8 keys, item 500 would show key 4, as 500 % 8 is 4.
 */
const many = Array.from({ length: 1000 }, (_, index) => ({ imageKey: keys[index % keys.length] }));

export default function Viewer() {
  const thumbnail = useRef<View>(null);
  // Undefined means closed. `origin` is measured before the state is set, and stays out for the
  // button.
  const [open, setOpen] = useState<{ values: AlbumItem[]; index: number; origin?: PhotoOrigin }>();
  return (
    <Showcase>
      <Exhibit name="растёт из миниатюры">
        <Pressable
          ref={thumbnail}
          role="button"
          aria-label="Открыть фото"
          onPress={async () =>
            setOpen({ values: few, index: 0, origin: await measurePhotoOrigin(thumbnail.current, 12) })
          }
          style={{ width: 120 }}
        >
          <Photo imageKey="cabin" style={{ height: 120, borderRadius: 12 }} />
        </Pressable>
      </Exhibit>
      <Button title="Тысяча фото" variant="secondary" onPress={() => setOpen({ values: many, index: 500 })} />
      {open && (
        <PhotoViewer
          values={open.values}
          initialIndex={open.index}
          initialOrigin={open.origin}
          footer={<Txt>17 августа 2024 г.</Txt>}
          onClose={() => setOpen(undefined)}
        />
      )}
    </Showcase>
  );
}
