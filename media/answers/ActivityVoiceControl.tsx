import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { VoiceHoldButton, type VoiceHoldProps } from '@/media/voice/VoiceHoldButton';
import { useVoicePulse, VoiceWave } from '@/media/voice/VoiceWave';
import { voiceTime } from '@/store/dialogue/voiceMessages';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { Row } from '@/ui/kit/Row';
import { SendButton } from '@/ui/kit/SendButton';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = VoiceHoldProps & {
  seconds: number;
  onRemove: () => void;
  /** Without it, the recording can't be sent yet. */
  onSend?: () => void;
  /** Shown to the left and the right of the microphone while nothing is recorded. */
  idleLeft?: ReactNode;
  idleRight?: ReactNode;
};

/** The controls to record, play, delete and send a spoken answer. Their owner does the work: see `useActivityMedia`. */
export function ActivityVoiceControl({ seconds, onRemove, onSend, idleLeft, idleRight, ...hold }: Props) {
  const { recording, playing, hasDraft, onStop } = hold;
  const off = hold.disabled || hold.busy;
  const [direction, setDirection] = useState(0);
  const pulse = useVoicePulse(recording || playing);
  const engaged = recording || hasDraft;

  return (
    <View style={styles.control}>
      <View aria-hidden={!engaged} style={[styles.strip, { opacity: engaged ? 1 : 0 }]}>
        <VoiceWave pulse={pulse} />
        <Row style={styles.time}>
          {recording && <View style={styles.dot} />}
          <Txt size={12} color={C.muted} style={styles.digits}>
            {voiceTime(seconds)}
          </Txt>
        </Row>
      </View>
      <Row style={styles.buttons}>
        <View style={styles.side}>
          {engaged ? (
            <ActivityCircleAction
              size={44}
              icon={recording ? 'x' : 'trash-2'}
              label={recording ? 'Отменить запись' : 'Удалить запись'}
              selected={direction < 0}
              disabled={off}
              onPress={recording ? () => onStop(false) : onRemove}
            />
          ) : (
            idleLeft
          )}
        </View>
        <VoiceHoldButton {...hold} pulse={pulse} onDirection={setDirection} />
        <View style={styles.side}>
          {recording ? (
            <ActivityCircleAction
              size={44}
              icon="check"
              label="Завершить запись для проверки"
              selected={direction > 0}
              disabled={off}
              onPress={() => onStop(true)}
            />
          ) : hasDraft ? (
            <SendButton
              size={52}
              label="Отправить голос"
              disabled={off || !onSend}
              onPress={() => onSend?.()}
            />
          ) : (
            idleRight
          )}
        </View>
      </Row>
    </View>
  );
}

const styles = StyleSheet.create({
  control: { alignItems: 'center' },
  strip: { height: 54, gap: 4, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  time: { gap: 6 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: C.purple },
  digits: { fontVariant: ['tabular-nums'] },
  buttons: { height: 94, gap: 22 },
  side: { width: 52, alignItems: 'center' },
});
