import { useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { movedBySteps } from '@/platform/input/keyControl';
import { voiceTime } from '@/store/dialogue/voiceMessages';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';

type Props = { duration: number; position: number; fraction: number; onSeek: (seconds: number) => void };

const STEP = 10;
const steps = [
  { name: 'increment', label: 'Вперёд на 10 секунд' },
  { name: 'decrement', label: 'Назад на 10 секунд' },
];

/** Shows how much of a recording has been played. A press goes to that place in the recording. */
export function VoiceProgress({ duration, position, fraction, onSeek }: Props) {
  const width = useRef(1);

  const seekPress = (event: GestureResponderEvent) => {
    event.stopPropagation();
    // The place of the press is called `locationX` on a phone and `offsetX` in a browser. A press by a key has none.
    const press: { locationX?: number; offsetX?: number } = event.nativeEvent;
    const x = press.locationX ?? press.offsetX ?? Number.NaN;
    onSeek(Number.isFinite(x) ? (x / width.current) * duration : position + STEP);
  };

  return (
    <Pressable
      role="slider"
      aria-label="Прогресс голосового сообщения"
      aria-valuemin={0}
      aria-valuemax={Math.ceil(duration)}
      aria-valuenow={Math.floor(position)}
      aria-valuetext={`${voiceTime(position)} из ${voiceTime(duration)}`}
      {...movedBySteps(steps, (name) => onSeek(position + (name === 'increment' ? STEP : -STEP)))}
      onLayout={(event) => {
        width.current = Math.max(1, event.nativeEvent.layout.width);
      }}
      onPress={seekPress}
      style={styles.area}
    >
      <View style={styles.untouched}>
        <View style={styles.track}>
          <View style={[styles.heard, { width: `${100 * fraction}%` }]} />
        </View>
        <Txt size={11} color={C.muted} lines={1} style={styles.time}>
          {position > 0 ? `${voiceTime(position)} / ${voiceTime(duration)}` : voiceTime(duration)}
        </Txt>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: { flex: 1, minWidth: 0, minHeight: 44, paddingTop: 13 },
  // The place of a press is measured from the element that was hit. That must always be `area`, so the line and the
  // time inside it take no presses.
  untouched: { gap: 6, pointerEvents: 'none' },
  track: { height: 3, borderRadius: 1.5, overflow: 'hidden', backgroundColor: 'rgba(255,248,242,.2)' },
  heard: { height: 3, borderRadius: 1.5, backgroundColor: C.white },
  time: { fontVariant: ['tabular-nums'] },
});
