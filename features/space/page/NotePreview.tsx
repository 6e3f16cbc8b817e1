/*
 * Draws two pieces of a note's preview: its plain text, cut to two lines, and a list item with a
 * tick box. Neither keeps state. A press is only reported through `onPress`, so the tick changes
 * once the caller passes another `done`.
 */
import { StyleSheet, View } from 'react-native';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';

/**
 * Splits the text at line breaks and keeps the first two pieces: from "a", a blank line and "b",
 * it shows "a" and the blank line, and "b" is dropped. A blank line is drawn as a space, so the
 * text element is never empty.
 */
export function NoteDescription({ text }: { text: string }) {
  return (
    <View>
      {text.split(/\r?\n/, 2).map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the two lines keep their places
        <Txt key={index} size={16} color={C.muted} lines={2} style={styles.line}>
          {line || ' '}
        </Txt>
      ))}
    </View>
  );
}

/** An item of a list, which can be ticked without opening the note. */
export function NotePreviewCheck({
  text,
  done,
  onPress,
}: {
  text: string;
  done: boolean;
  onPress: () => void;
}) {
  return (
    <MotionPressable
      role="checkbox"
      aria-label={text}
      aria-checked={done}
      onPress={onPress}
      style={styles.check}
    >
      <View style={[styles.box, done && styles.ticked]}>
        {done && <Icon name="check" size={14} color={C.paper} />}
      </View>
      <Txt size={16} color={done ? C.muted : C.ink} style={[styles.item, done && styles.done]}>
        {text}
      </Txt>
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  line: { lineHeight: 25.6, minHeight: 25.6 },
  check: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44, paddingVertical: 4 },
  box: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 20,
    height: 20,
    borderRadius: 6,
    borderWidth: 1.5,
    borderColor: C.muted,
  },
  ticked: { borderColor: C.sageDark, backgroundColor: C.sageDark },
  item: { flex: 1 },
  done: { textDecorationLine: 'line-through', opacity: 0.7 },
});
