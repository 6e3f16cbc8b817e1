import { useEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLatest } from '@/platform/running/useLatest';
import { useSoundPlayer } from '@/platform/sound/soundPlayer';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';
import { createPracticeClip } from './practiceClip';
import { practiceRecordings } from './practiceRecordings';
import { practiceAudioSeconds, practiceDuration } from './practiceRules';

type Props = {
  /** These two are read only once, so give this component the step's id as its `key`. */
  stepId: string;
  autoPlay: boolean;
  /** Called when the recording is started, by the person or by `autoPlay`. */
  onStarted: () => void;
};

/** The button on a step's card that plays its narration. */
export function GuidedPracticeAudio({ stepId, autoPlay, ...props }: Props) {
  const { player, status } = useSoundPlayer(150);
  const onStarted = useLatest(props.onStarted);
  const [clip] = useState(() =>
    createPracticeClip({ player, source: practiceRecordings[stepId], autoPlay, onStarted }),
  );
  useEffect(() => clip.open(), [clip]);
  const { wanted, busy, failed, started } = useSyncExternalStore(clip.view.subscribe, clip.view.get);

  const playing = wanted && !status.finished;
  const resumes = started && status.currentTime > 0 && !status.finished;
  const label = playing ? 'Пауза' : resumes ? 'Продолжить' : 'Слушать';
  const duration = practiceDuration(status.duration > 0 ? status.duration : practiceAudioSeconds(stepId));
  return (
    <View style={styles.player}>
      <MotionPressable
        role="button"
        aria-label={`${label}, ${duration}`}
        aria-busy={busy}
        onPress={clip.toggle}
        style={styles.control}
      >
        <Icon name={playing ? 'pause' : 'play'} size={18} color={C.white} />
        <Txt maxFontSizeMultiplier={GROWTH.panel} weight="semi" color={C.white}>
          {label}
        </Txt>
        <Txt
          maxFontSizeMultiplier={GROWTH.panel}
          color={C.white}
          style={styles.duration}
        >{`· ${duration}`}</Txt>
      </MotionPressable>
      {failed && (
        <Txt
          maxFontSizeMultiplier={GROWTH.panel}
          role="alert"
          size={11}
          color={C.white}
          style={styles.failure}
        >
          Не удалось включить запись. Нажми ещё раз.
        </Txt>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  player: { alignItems: 'center', gap: 4 },
  /** Dark, so that the white text can be read on a card of any colour. */
  control: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 44,
    paddingHorizontal: 20,
    borderRadius: 22,
    backgroundColor: 'rgba(28,18,24,.62)',
  },
  duration: { opacity: 0.75 },
  failure: { textAlign: 'center' },
});
