/*
 * Draws one text line of a note that is only read. The runs are nested in a single text, so that
 * they wrap and are selected together. Paragraphs and headings are returned as that text alone,
 * while a check line sets it beside a drawn box.
 */
import { StyleSheet, Text, type TextStyle, useWindowDimensions, View } from 'react-native';
import type { NoteCheckNode, NoteRun, NoteTextNode } from '@/domain/records/notes';
import { slanted } from '@/platform/screen/slanted';
import { lineText } from '@/store/notes/noteDocument';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C, F } from '@/ui/tokens';

/**
 * On a phone, the decoration of a nested text replaces the one around it. An underlined run in a
 * ticked line therefore names both, or it would lose its strike. The result of `slanted` is spread
 * after the bold font, so it wins where both set the same key.
 */
function runStyle({ bold, italic, underline }: NoteRun, done: boolean): TextStyle {
  return {
    ...(bold && { fontFamily: F.bold }),
    ...(italic && slanted(Boolean(bold))),
    ...(underline && { textDecorationLine: done ? 'underline line-through' : 'underline' }),
  };
}

/** A paragraph, a heading or a check line, which can't be ticked here. */
export function NoteLine({ node }: { node: NoteTextNode | NoteCheckNode }) {
  // Puts the box of a check line beside the middle of the first line of its text.
  const marginTop = 13 * useWindowDimensions().fontScale - 6;
  const heading = node.type === 'heading';
  const done = node.type === 'check' && node.done;
  const text = (
    <Txt
      selectable
      role={heading ? 'heading' : undefined}
      size={heading ? 21 : 16}
      weight={heading ? 'semi' : 'regular'}
      color={done ? C.muted : C.ink}
      style={[heading ? styles.heading : styles.line, done && styles.struck]}
    >
      {node.runs.map((run, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: runs have no ids, and nothing moves them
        <Text key={index} style={runStyle(run, done)}>
          {run.text}
        </Text>
      ))}
    </Txt>
  );
  if (node.type !== 'check') return text;
  // `accessible` joins box and text into one element for screen readers, so the label has to
  // repeat the words of the line.
  return (
    <View
      accessible
      role="checkbox"
      aria-label={lineText(node)}
      aria-checked={done}
      aria-disabled
      style={styles.check}
    >
      <View style={[styles.box, { marginTop }, done && styles.ticked]}>
        {done && <Icon name="check" size={13} color={C.paper} />}
      </View>
      {text}
    </View>
  );
}

/**
 * The `marginTop` of the box depends on `line` and `box`. At font scale 1 the middle of the first
 * line lies at 4 + 26 / 2 = 17, and that of the box at 7 + 19 / 2 = 16.5. Change them together.
 */
const styles = StyleSheet.create({
  line: { flexShrink: 1, minHeight: 26, marginVertical: 4, lineHeight: 26 },
  heading: { minHeight: 29, marginTop: 13, marginBottom: 5, lineHeight: 29 },
  struck: { textDecorationLine: 'line-through' },
  check: { flexDirection: 'row', alignItems: 'flex-start', gap: 10, minHeight: 44, paddingVertical: 5 },
  box: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 19,
    height: 19,
    borderWidth: 1.5,
    borderRadius: 5,
    borderColor: '#A38786',
  },
  ticked: { borderColor: C.sageDark, backgroundColor: C.sageDark },
});
