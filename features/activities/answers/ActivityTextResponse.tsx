import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useAtHand } from '@/ui/activity/useAtHand';
import { GlassLayer } from '@/ui/glass/GlassLayer';
import { CircleButton } from '@/ui/kit/CircleButton';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { C, text } from '@/ui/tokens';

type Props = {
  value: string;
  onChange: (value: string) => void;
  /** Gets the text as it was typed, untrimmed. Without it nothing can be sent. */
  onSubmit?: (value: string) => void;
  disabled?: boolean;
  allowEmptySubmit?: boolean;
  /** The return key begins a new line, and only the button sends. */
  newLines?: boolean;
  label?: string;
  placeholder?: string;
  submitLabel?: string;
};

const LOWEST = 48;
const HIGHEST = 120;
/** The band doesn't grow with the system's font, and the options above the field need their share of it. */
const GROWTH = 1.5;

/** A field that grows with the answer, and the button that sends it. */
export function ActivityTextResponse({
  value,
  onChange,
  onSubmit,
  disabled = false,
  allowEmptySubmit = false,
  newLines = false,
  label = 'Твой ответ',
  placeholder = 'Твой ответ…',
  submitLabel = 'Отправить ответ',
}: Props) {
  const [height, setHeight] = useState(LOWEST);
  const atHand = useAtHand('keyboard');
  const sendable = (answer: string) =>
    !disabled && onSubmit !== undefined && (allowEmptySubmit || answer.trim() !== '');
  const send = (answer: string) => {
    if (sendable(answer)) onSubmit?.(answer);
  };
  const enabled = sendable(value);

  return (
    <View style={styles.row}>
      <View style={styles.well}>
        <GlassLayer tone="control" style={styles.round} />
        {/* A browser's field never reports that it could shrink, so an unseen copy of the text is measured. */}
        <View aria-hidden style={styles.unseen}>
          <Text
            testID="activity-text-measure"
            maxFontSizeMultiplier={GROWTH}
            onLayout={({ nativeEvent: { layout } }) =>
              setHeight(Math.min(HIGHEST, Math.max(LOWEST, Math.ceil(layout.height))))
            }
            style={[styles.metrics, styles.copy]}
          >
            {`${value || placeholder}\u200B`}
          </Text>
        </View>
        <GlassInput
          aria-label={label}
          placeholder={placeholder}
          value={value}
          onChangeText={onChange}
          editable={!disabled}
          onFocus={atHand.begin}
          onBlur={atHand.end}
          multiline
          maxLength={3000}
          maxFontSizeMultiplier={GROWTH}
          returnKeyType={newLines ? undefined : 'done'}
          submitBehavior={newLines ? 'newline' : 'blurAndSubmit'}
          blurOnSubmit={!newLines}
          onSubmitEditing={newLines ? undefined : (event) => send(event.nativeEvent.text ?? value)}
          style={[inputStyle, styles.metrics, styles.field, { height }]}
        />
      </View>
      <CircleButton
        icon="arrow-up"
        label={submitLabel}
        size={LOWEST}
        iconSize={22}
        background={C.action}
        color={enabled ? C.white : C.muted}
        disabled={!enabled}
        onPress={() => send(value)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 10, minHeight: LOWEST },
  well: { flex: 1, minWidth: 0 },
  round: { borderRadius: 24 },
  metrics: {
    ...text(14),
    lineHeight: 20,
    paddingHorizontal: 16,
    paddingVertical: 13,
    includeFontPadding: false,
  },
  unseen: { ...StyleSheet.absoluteFill, opacity: 0, overflow: 'hidden', pointerEvents: 'none' },
  copy: { position: 'absolute', left: 0, right: 0, borderWidth: 1, borderColor: 'transparent' },
  field: { minHeight: LOWEST, borderRadius: 24, backgroundColor: 'transparent', textAlignVertical: 'top' },
});
