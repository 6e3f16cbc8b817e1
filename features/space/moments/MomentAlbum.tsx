/*
 * Shows the pictures of a moment in a full-screen viewer, with buttons to share or delete the
 * current one. The entries are copied when the album opens and compared with the store on each
 * render. Deleting is only reported to the caller: a picture leaves the album once the store no
 * longer has it, whoever deleted it.
 */
import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { momentDateLabel } from '@/domain/space/memories';
import { PhotoViewer } from '@/media/viewer/PhotoViewer';
import { useLatest } from '@/platform/running/useLatest';
import { useApp } from '@/store/storeContext';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import type { Album, AlbumEntry } from './story';

type Props = {
  album: Album;
  onShare: (entry: AlbumEntry) => void;
  onDelete: (entry: AlbumEntry) => void;
  /** Also called when all pictures of the album have been deleted. */
  onClose: () => void;
};

/** The pictures of a moment on the whole screen. */
export function MomentAlbum({ album, onShare, onDelete, onClose }: Props) {
  const { state, toast } = useApp();
  const { memories, savedMoments } = state;
  // Only the first `album` counts. To show another one, the component has to be mounted anew.
  const [entries, setEntries] = useState(album.entries);
  const [index, setIndex] = useState(album.index);
  const entry = entries[index];

  // A memory is looked up by its own id. Any other entry lasts as long as the saved moment that it
  // belongs to.
  const isThere = ({ id, memory, savedId }: AlbumEntry) =>
    memory ? memories.some((each) => each.id === id) : savedMoments.some((each) => each.id === savedId);
  // `entry` is undefined when the last picture has just been dropped and `index` still points
  // behind the end. That doesn't count as gone, and the footer stays away until the viewer reports
  // a valid index.
  const gone = entry !== undefined && !isThere(entry);
  // Of a, b and c with b on screen and deleted, a and c remain, and c moves up to the same index.
  // Later entries that are gone too are dropped in the same step, so the one that moves up does
  // exist.
  const goOn = useLatest(() => {
    if (entries.some(isThere)) {
      // Deleted pictures before this one stay until somebody turns back to them. If they went now, the album would jump
      // to another picture.
      setEntries(entries.filter((each, place) => place < index || isThere(each)));
      // `entry` is still the deleted picture here, since the new entries only take effect with the
      // next render.
      toast(entry?.drawing ? 'Этого рисунка больше нет.' : 'Этого фото больше нет.');
    } else {
      onClose();
      toast('Этот момент больше недоступен.');
    }
  });
  useEffect(() => {
    if (gone) goOn();
  }, [gone, goOn]);

  return (
    <PhotoViewer
      values={entries}
      initialIndex={album.index}
      onIndexChange={setIndex}
      onClose={onClose}
      footer={
        entry && (
          <Row style={styles.footer}>
            <Txt weight="medium" style={styles.caption}>
              {[entry.answerName, entry.day ? momentDateLabel(entry.day) : 'Без даты']
                .filter(Boolean)
                .join(' · ')}
            </Txt>
            <CircleButton icon="share-2" label="Поделиться" onPress={() => onShare(entry)} />
            <CircleButton icon="trash-2" label="Удалить момент" onPress={() => onDelete(entry)} />
          </Row>
        )
      }
    />
  );
}

const styles = StyleSheet.create({ footer: { gap: 8 }, caption: { flex: 1 } });
