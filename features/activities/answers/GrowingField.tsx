/*
 * A text field that grows with its text and scrolls once it has reached a limit. An invisible copy
 * of the text is laid out behind the input with the same metrics. The height of that copy, kept
 * between the smallest height and the limit, is set on the input and reported through `onHeight`.
 */
import { useState } from 'react';
import { StyleSheet, Text, type TextInputProps, View } from 'react-native';
import { highestField } from '@/ui/activity/cardStack';
import { GlassLayer } from '@/ui/glass/GlassLayer';
import { useFontScaleKey } from '@/ui/kit/FontScaleProvider';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { GROWTH, text } from '@/ui/tokens';
import { useActivityViewport } from '@/ui/viewport/activityViewport';

type Props = Omit<TextInputProps, 'style' | 'multiline'> & {
  value: string;
  /** The height up to which the field grows. A longer text scrolls. */
  highest?: number;
  onHeight?: (height: number) => void;
};

/**
 * One line at the usual letter size: 20 for the line, 13 of padding above and below, and 1 for the
 * copy's border on either side.
 */
export const FIELD_HEIGHT = 48;

/**
 * The copy shows the placeholder while the value is empty. It ends in a zero-width space, so that
 * a line break at the end of the text already counts as a new line.
 */
export function GrowingField({ highest, onHeight, ...input }: Props) {
  const screen = useActivityViewport();
  const limit = highest ?? highestField(screen.height);
  const [height, setHeight] = useState(FIELD_HEIGHT);
  return (
    <View>
      <GlassLayer tone="control" style={styles.round} />
      {/* A browser's field never reports that it could shrink, so an unseen copy of the text is measured. */}
      <View aria-hidden style={styles.unseen}>
        <Text
          key={useFontScaleKey()}
          testID="activity-text-measure"
          maxFontSizeMultiplier={GROWTH.heading}
          onLayout={({ nativeEvent: { layout } }) => {
            // Rounded up, so that no fraction of a line is cut off. With a limit of 150, two lines
            // measure 68 and give 68, while ten lines measure 228 and give 150.
            const fitting = Math.min(limit, Math.max(FIELD_HEIGHT, Math.ceil(layout.height)));
            setHeight(fitting);
            onHeight?.(fitting);
          }}
          style={[styles.metrics, styles.copy]}
        >
          {`${input.value || input.placeholder}\u200B`}
        </Text>
      </View>
      <GlassInput
        multiline
        maxFontSizeMultiplier={GROWTH.heading}
        {...input}
        style={[inputStyle, styles.metrics, styles.field, { height }]}
      />
    </View>
  );
}

/**
 * `metrics` belongs to the copy and the input alike. If only one of them changed, the lines would
 * wrap differently and the measured height would no longer fit.
 */
const styles = StyleSheet.create({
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
  field: {
    minHeight: FIELD_HEIGHT,
    borderRadius: 24,
    backgroundColor: 'transparent',
    textAlignVertical: 'top',
  },
});
