/*
 * Sums up the figures of a note for its card: one picture, the number of photos and the links.
 * Everything is counted from the same filtered list, so a note without figures adds no empty space
 * to the card.
 */
import { StyleSheet, View } from 'react-native';
import { countedNoun } from '@/domain/language/countedNoun';
import type { Note } from '@/domain/records/notes';
import { noteMedia } from '@/store/notes/noteOperations';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { isFigure, pictureOf } from './editorPage/noteFigures';
import { NotePhoto } from './NotePhoto';

/** What a note's card says about its photos and links. */
export function NoteAttachmentSummary({ note }: { note: Note }) {
  const media = noteMedia(note).filter(isFigure);
  if (media.length === 0) return null;
  // The first figure that has a picture of its own or a stored image. This may be a link with a
  // preview picture, so a cover can stand above a row without any photos.
  const cover = media.find((figure) => pictureOf(figure) || figure.imageKey);
  const links = media.filter((figure) => figure.type === 'link');
  // Every figure that isn't a link counts as a photo. One image and one link give «1 фото» and the
  // link's title.
  const photoCount = media.length - links.length;
  // Undefined without links. With several, the row tells their number and the title of this first
  // one.
  const [link] = links;
  return (
    <View style={styles.summary}>
      {cover && <NotePhoto uri={pictureOf(cover)} imageKey={cover.imageKey} height={135} />}
      <View style={styles.row}>
        {photoCount > 0 && (
          <View style={styles.fact}>
            <Icon name="image" size={12} color={C.sageDark} />
            <Txt size={10} color={C.sageDark}>{`${photoCount} фото`}</Txt>
          </View>
        )}
        {link && (
          <View style={[styles.fact, styles.shrinking]}>
            <Icon name="link" size={12} color={C.sageDark} />
            <Txt size={10} color={C.sageDark} lines={1} style={styles.shrinking}>
              {links.length > 1
                ? `${links.length} ${countedNoun(links.length, 'ссылка', 'ссылки', 'ссылок')} · ${link.title}`
                : link.title}
            </Txt>
          </View>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  summary: { marginTop: 10, gap: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  shrinking: { flexShrink: 1, minWidth: 0 },
});
