import { type ReactNode, useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  useAnimatedStyle,
  useSharedValue,
  withSequence,
  withTiming,
} from 'react-native-reanimated';
import type { Person } from '@/domain/base/common';
import { memberName } from '@/domain/pair/persons';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { C, GROWTH } from '@/ui/tokens';

type Props = {
  scores: Record<Person, number>;
  center?: ReactNode;
  /** Whose move it is: that name stands out. */
  turn?: Person;
  /** Once the game is over: this person's name and score are shown in gold. */
  winner?: Person | null;
};

/** The points of both partners. "me" is the same person on both phones, so each partner keeps their side. */
export function GameScoreRow({ scores, center, turn, winner }: Props) {
  const { state } = useApp();
  const of = (person: Person) => ({
    name: memberName(state, person),
    score: scores[person],
    moves: turn === person,
    won: winner === person,
  });
  return (
    <Row style={styles.row}>
      <Score {...of('me')} side="flex-start" />
      {center}
      <Score {...of('partner')} side="flex-end" />
    </Row>
  );
}

type ScoreProps = {
  name: string;
  score: number;
  side: 'flex-start' | 'flex-end';
  moves: boolean;
  won: boolean;
};

function Score({ name, score, side, moves, won }: ScoreProps) {
  const reduced = useReducedMotion();
  const scale = useSharedValue(1);
  const before = useRef(score);
  useEffect(() => {
    if (score > before.current && !reduced) {
      scale.set(withSequence(withTiming(1.5, timed(110)), withTiming(1, timed(260))));
    }
    before.current = score;
  }, [score, reduced, scale]);
  const hop = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }));

  return (
    <View
      accessible
      role="group"
      aria-label={`${name} – счёт: ${score}`}
      style={[styles.half, { justifyContent: side }]}
    >
      {moves && <View style={styles.dot} />}
      {won && <Icon name="award" size={20} color={C.gold} />}
      <Txt
        maxFontSizeMultiplier={GROWTH.tile}
        size={13}
        color={won ? C.gold : moves ? C.ink : C.muted}
        lines={1}
        style={styles.name}
      >
        {name}
      </Txt>
      <Animated.View style={hop}>
        <Txt
          maxFontSizeMultiplier={GROWTH.tile}
          size={17}
          weight="semi"
          color={won ? C.gold : C.ink}
          style={styles.score}
        >
          {score}
        </Txt>
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 28, gap: 16 },
  half: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: 8 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: C.orange },
  name: { flexShrink: 1 },
  score: { fontVariant: ['tabular-nums'] },
});
