/*
 * Shows the progress of a voice recording: an icon, the time and a short status, with a cancel
 * button beside them while there is something to cancel. The phase selects what is drawn. During a
 * hold, the shared slide value that the microphone writes moves the status words without a new
 * render.
 */
import { StyleSheet, View } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { voiceTime } from '@/store/dialogue/voiceMessages';
import type { VoicePhase } from '@/store/dialogue/voiceRecording';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { ComposerButton } from './ComposerButton';
import { ComposerPill } from './ComposerPill';
import type { Slide } from './Microphone';

type Props = { phase: VoicePhase; seconds: number; slide: Slide; onCancel: () => void };

/**
 * Partial, because a phase without an entry, such as `locked`, simply leaves the status empty.
 */
const statuses: Partial<Record<VoicePhase, string>> = {
  preparing: 'Подготовка…',
  holding: '← Сдвинь для отмены',
  stopping: 'Сохраняю…',
};

/** Takes the place of the text field while a voice message is being recorded. */
export function RecordingLine({ phase, seconds, slide, onCancel }: Props) {
  const holding = phase === 'holding';
  // The words go along with a finger that slides towards cancelling, and fade on the way.
  const drift = useAnimatedStyle(() => {
    // Only a slide to the left counts, and only during a hold. At a `dx` of -55 the opacity is 0.5
    // and the words have moved by about 18. The shift ends at 20, reached at 60, and the opacity
    // at 0.2, reached at 88.
    const way = holding ? Math.max(0, -slide.get().dx) : 0;
    return { opacity: Math.max(0.2, 1 - way / 110), transform: [{ translateX: -Math.min(20, way / 3) }] };
  });
  // The time is shown as zero while preparing, whatever `seconds` still contains.
  return (
    <>
      <ComposerPill style={styles.line}>
        <Icon name={phase === 'locked' ? 'lock' : 'mic'} size={16} color={C.orange} />
        <Txt role="timer" size={15} weight="semi" style={styles.time}>
          {voiceTime(phase === 'preparing' ? 0 : seconds)}
        </Txt>
        <View style={styles.status}>
          <Animated.View style={drift}>
            <Txt size={12} color={C.muted} lines={1} selectable={false} style={styles.words}>
              {statuses[phase]}
            </Txt>
          </Animated.View>
        </View>
      </ComposerPill>
      {(holding || phase === 'locked') && (
        <ComposerButton icon="trash-2" label="Отменить запись" color={C.orange} onPress={onCancel} />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  line: { gap: 8, paddingHorizontal: 14 },
  time: { fontVariant: ['tabular-nums'] },
  status: { flex: 1, minWidth: 0, overflow: 'hidden' },
  words: { textAlign: 'right' },
});
