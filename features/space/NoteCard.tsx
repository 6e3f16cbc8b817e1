import { StyleSheet, View } from 'react-native';
import type { Note } from '@/domain/records/notes';
import { noteIsList } from '@/domain/space/sharedRecords';
import { QuietCardFinish } from '@/ui/glass/QuietCardFinish';
import { Icon } from '@/ui/icons/Icon';
import { InlineAction } from '@/ui/kit/InlineAction';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { NotSaved } from '@/ui/sync/NotSaved';
import { C } from '@/ui/tokens';
import { NoteAttachmentSummary } from './notes/NoteAttachmentSummary';
import { NoteDescription, NotePreviewCheck } from './page/NotePreview';

const RADIUS = 18;
const SHOWN_ITEMS = 3;

type Props = { note: Note; onOpen: (note: Note) => void; onCheck: (noteId: string, index: number) => void };

/**
 * The text without its first line, if that is the title: the card has it already. A longer first line stays, since the
 * title is only its beginning.
 */
function textBelowTitle({ title, text }: Note): string {
  const [line = '', ...below] = text.trimStart().split('\n');
  return line.trim() === title ? below.join('\n').trimStart() : text;
}

export function NoteCard({ note, onOpen, onCheck }: Props) {
  const isPrivate = note.visibility === 'private';
  const items = noteIsList(note) ? (note.checks ?? []) : [];
  const text = textBelowTitle(note);
  const open = () => onOpen(note);
  return (
    <View style={styles.card}>
      <MotionPressable
        role="button"
        aria-label={`Открыть запись ${note.title}${isPrivate ? ' · Только мне' : ''}`}
        onPress={open}
        style={[styles.body, items.length > 0 && styles.aboveItems]}
      >
        <Row style={styles.titleRow}>
          {note.collection === 'wishes' && <Icon name="heart" size={15} color={C.orange} />}
          <Txt size={19} weight="serif" style={styles.title}>
            {note.title}
          </Txt>
          {isPrivate && <Icon name="lock" size={15} color={C.gold} />}
        </Row>
        {note.leftOver && (
          <Txt size={13} color={C.muted}>
            Общей заметки больше нет. Это твоя копия: её видишь только ты.
          </Txt>
        )}
        {text ? <NoteDescription text={text} /> : null}
        <NoteAttachmentSummary note={note} />
        <NotSaved records={[`note:${note.id}`]} />
      </MotionPressable>
      {items.length > 0 && (
        <View style={styles.items}>
          {items.slice(0, SHOWN_ITEMS).map(({ text, done }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: an item is known by its place
            <NotePreviewCheck key={index} text={text} done={done} onPress={() => onCheck(note.id, index)} />
          ))}
          {items.length > SHOWN_ITEMS && (
            <View style={styles.more}>
              <InlineAction title={`Ещё ${items.length - SHOWN_ITEMS}`} onPress={open} />
            </View>
          )}
        </View>
      )}
      <QuietCardFinish radius={RADIUS} />
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: RADIUS, backgroundColor: C.card },
  body: { gap: 6, padding: 18 },
  aboveItems: { paddingBottom: 6 },
  titleRow: { gap: 8 },
  title: { flexShrink: 1, lineHeight: 26 },
  items: { paddingHorizontal: 18, paddingBottom: 12 },
  more: { marginTop: 8, marginLeft: 32 },
});
