import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { serverNow } from '@/domain/base/clocks';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { useLatest } from '@/platform/running/useLatest';
import { keepAwake } from '@/platform/sound/keepAwake';
import { voiceTime } from '@/store/dialogue/voiceMessages';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { secondsLeft } from './aliasTurnView';

const CHECK_MS = 200;
const LAST_SECONDS = 10;

/** Counts down the minute of a turn. Only this clock is drawn again with every second. */
export function RunningClock({ startedAt, onTimeout }: { startedAt: number; onTimeout: () => void }) {
  const [seconds, setSeconds] = useState(() => secondsLeft(serverNow() - startedAt));
  const timeout = useLatest(onTimeout);
  useEffect(() => {
    const check = () => {
      const left = secondsLeft(serverNow() - startedAt);
      setSeconds(left);
      if (left === 0) timeout();
    };
    check();
    const timer = setInterval(check, CHECK_MS);
    // Timers stop while the application is in the background, but the minute goes on.
    const unwatch = watchLifecycle((state) => state === 'active' && check());
    return () => {
      clearInterval(timer);
      unwatch();
    };
  }, [startedAt, timeout]);
  useEffect(keepAwake, []);
  return <AliasClock seconds={seconds} urgent={seconds <= LAST_SECONDS} />;
}

export function AliasClock({ seconds, urgent }: { seconds: number; urgent?: boolean }) {
  return (
    <Txt
      role="timer"
      aria-label={`Осталось секунд: ${seconds}`}
      size={20}
      weight="semi"
      color={urgent ? C.orange : C.ink}
      maxFontSizeMultiplier={GROWTH.bar}
      style={styles.clock}
    >
      {voiceTime(seconds)}
    </Txt>
  );
}

const styles = StyleSheet.create({
  clock: { lineHeight: 28, fontVariant: ['tabular-nums'] },
});
