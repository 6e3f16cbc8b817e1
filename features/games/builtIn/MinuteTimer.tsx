/*
 * Draws a one-minute countdown with a button that starts and pauses it. The outer component
 * creates the countdown and lets it run while `active` is true. The inner one subscribes to it and
 * draws the digits, the bar and the button. A press only toggles the countdown's state, and the
 * result comes back through the subscription.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { TimeBar } from '@/features/games/common/TimeBar';
import { keepAwake } from '@/platform/sound/keepAwake';
import { voiceTime } from '@/store/dialogue/voiceMessages';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { type Countdown, createCountdown, MINUTE } from './countdown';

/** A timer of one minute, below the card. Every second, only `Face` is drawn again, and not the whole sheet. */
export function MinuteTimer({ active }: { active: boolean }) {
  // The function is handed over uncalled, so later renders keep the same countdown and don't make
  // a new one.
  const [countdown] = useState(createCountdown);
  // `run` returns the function that stops the count, and React gets it as the cleanup. When
  // `active` turns false, the time stands still; when it turns true again, the count goes on from
  // what was left.
  useEffect(() => (active ? countdown.run() : undefined), [countdown, active]);
  return (
    <ActivityActions fullWidth order={-1}>
      <Face countdown={countdown} active={active} />
    </ActivityActions>
  );
}

function Face({ countdown, active }: { countdown: Countdown; active: boolean }) {
  const { seconds, running } = useSyncExternalStore(countdown.subscribe, countdown.view);
  // The phone is kept awake only while the minute really counts. A pause, the end of the minute or
  // a change to inactive runs the cleanup.
  useEffect(() => (active && running ? keepAwake() : undefined), [active, running]);
  return (
    <Row style={styles.row}>
      <View style={styles.clock}>
        <Txt role="timer" size={28} weight="semi" color={seconds ? C.ink : C.muted} style={styles.digits}>
          {voiceTime(seconds)}
        </Txt>
        <TimeBar left={seconds / MINUTE} />
      </View>
      <Button
        title={running ? 'Пауза' : 'Запустить минуту'}
        variant="secondary"
        onPress={countdown.toggle}
        style={styles.button}
      />
    </Row>
  );
}

const styles = StyleSheet.create({
  row: { gap: 18 },
  clock: { marginLeft: 10, gap: 2 },
  digits: { lineHeight: 36, fontVariant: ['tabular-nums'] },
  button: { flex: 1 },
});
