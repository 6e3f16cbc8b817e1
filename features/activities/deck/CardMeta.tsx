import { StyleSheet, View } from 'react-native';
import { Txt } from '@/ui/kit/Txt';
import { GROWTH } from '@/ui/tokens';
import { PORTAL } from './ActivityPortalFace';
import type { CardSeries } from './cardCaption';

type LineProps = { label?: string; progress?: { step: number; count: number } };

/** The category and the step, above a card. */
export function CardMetaLine({ label, progress }: LineProps) {
  return (
    <View style={styles.line}>
      <Txt
        size={11}
        weight="medium"
        color={PORTAL.muted}
        lines={1}
        maxFontSizeMultiplier={GROWTH.panel}
        style={styles.label}
      >
        {label}
      </Txt>
      {progress && (
        <Txt
          size={12}
          weight="medium"
          color={PORTAL.muted}
          maxFontSizeMultiplier={GROWTH.panel}
          aria-label={`Шаг ${progress.step} из ${progress.count}`}
          style={styles.step}
        >
          {`${progress.step} / ${progress.count}`}
        </Txt>
      )}
    </View>
  );
}

/** A segment for each card of a series, lit once it is done. */
export function SeriesBar({ series: { title, index, count, completed } }: { series: CardSeries }) {
  const places = Array.from({ length: count }, (_, place) => place);
  return (
    <View
      accessible
      role="progressbar"
      aria-label={title || 'Шаги серии'}
      aria-valuemin={0}
      aria-valuemax={count}
      aria-valuenow={completed ? completed.filter(Boolean).length : index}
      style={styles.bar}
    >
      {places.map((place) => (
        <View key={place} style={[styles.segment, (completed?.[place] ?? place < index) && styles.done]} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 12, height: 22, marginBottom: 8 },
  label: { flex: 1, textTransform: 'uppercase', letterSpacing: 1.2 },
  step: { fontVariant: ['tabular-nums'] },
  bar: { flexDirection: 'row', gap: 5 },
  segment: { flex: 1, height: 3, borderRadius: 1.5, backgroundColor: '#755B6660' },
  done: { backgroundColor: '#C98C91' },
});
