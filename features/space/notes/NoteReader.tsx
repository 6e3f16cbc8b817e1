/*
 * Turns a note into nodes and draws them in one scrolling column, with a component chosen by the
 * type of each node. Pressing a photo stores its place among the photos in `viewed`, which opens
 * the viewer, and closing the viewer clears it.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { Note } from '@/domain/records/notes';
import { PhotoViewer } from '@/media/viewer/PhotoViewer';
import { legacyNodes } from '@/store/notes/noteDocument';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { C, READING_WIDTH } from '@/ui/tokens';
import { NoteLine } from './NoteLine';
import { NoteLink } from './NoteLink';
import { NotePhoto } from './NotePhoto';

type Props = {
  note: Note;
  /** How much of the note other parts of the sheet cover, such as its header at the top. */
  contentInsets?: { top: number; bottom: number };
};

/** Shows a note that can only be read. Unlike the note editor, it is drawn without a web view. */
export function NoteReader({ note, contentInsets }: Props) {
  // The insets become padding inside the scrolled content. With 60 covered at the top, the column
  // begins at 65, but can still scroll under the header.
  const { top = 0, bottom = 0 } = contentInsets ?? {};
  const nodes = legacyNodes(note);
  // Holds the same objects as `nodes`, in the same order, because `indexOf` below compares by
  // identity. In a text, photo, text, photo note, the last photo gets index 1, not 3. With copied
  // nodes it would get -1.
  const album = nodes.filter((node) => node.type === 'image');
  // Undefined means closed. The first photo is 0, so a plain truth test would never open it.
  const [viewed, setViewed] = useState<number>();
  return (
    <>
      <ScrollView
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.column, { paddingTop: top + 5, paddingBottom: bottom + 24 }]}
      >
        {nodes.map((node) => {
          if (node.type === 'link') return <NoteLink key={node.id} node={node} />;
          if (node.type !== 'image') return <NoteLine key={node.id} node={node} />;
          return (
            <View key={node.id} style={styles.figure}>
              <Pressable
                role="button"
                aria-label="Открыть фото"
                onPress={() => setViewed(album.indexOf(node))}
              >
                <NotePhoto uri={node.uri} imageKey={node.imageKey} height={175} />
              </Pressable>
              {node.caption ? (
                <Txt selectable size={16} color={C.muted} style={styles.caption}>
                  {node.caption}
                </Txt>
              ) : null}
            </View>
          );
        })}
      </ScrollView>
      {viewed !== undefined && (
        <PhotoViewer values={album} initialIndex={viewed} onClose={() => setViewed(undefined)} />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  column: { alignSelf: 'center', width: '100%', maxWidth: READING_WIDTH, paddingHorizontal: 18 },
  figure: { marginVertical: 11, gap: 6 },
  caption: { lineHeight: 24 },
});
