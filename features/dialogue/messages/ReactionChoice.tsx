/*
 * Shows a grid of emojis to react with: a quick set first, then a button that unfolds or folds the
 * rest. Both sets are worked out once, from the recently used emojis, when the grid mounts. The
 * component holds only the unfolded state; which emojis are chosen comes from the parent, and each
 * press is reported to it.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { reactionChoices } from '@/store/dialogue/reactions';
import { CircleButton } from '@/ui/kit/CircleButton';
import { sheetRows } from '@/ui/kit/sheetRow';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';

type Props = {
  /** The emojis that the person has used, the latest first. */
  recent?: readonly string[];
  chosen: readonly string[];
  onChoose: (emoji: string) => void;
};

/** The emojis with which the person can react to a partner's message. Their order stays the same while they show. */
export function ReactionChoice({ recent, chosen, onChoose }: Props) {
  // The function runs only on the first render. If a press changes `recent`, the emojis don't move
  // under the finger; the new order shows after the next mount.
  const [{ quick, more }] = useState(() => reactionChoices(recent));
  const [all, setAll] = useState(false);
  const choice = (emoji: string) => (
    <View key={emoji} style={styles.cell}>
      <MotionPressable
        role="button"
        aria-label={`Реакция ${emoji}`}
        aria-selected={chosen.includes(emoji)}
        onPress={() => onChoose(emoji)}
        style={[styles.emoji, chosen.includes(emoji) && styles.chosen]}
      >
        <Txt size={25} allowFontScaling={false}>
          {emoji}
        </Txt>
      </MotionPressable>
    </View>
  );
  return (
    <View style={styles.grid}>
      {quick.map(choice)}
      <View style={styles.cell}>
        <CircleButton
          icon={all ? 'minus' : 'plus'}
          label={all ? 'Скрыть эмодзи' : 'Ещё эмодзи'}
          size={38}
          onPress={() => setAll(!all)}
        />
      </View>
      {all && more.map(choice)}
    </View>
  );
}

/**
 * Seven cells of 14.28% take 99.96% of the row. Rounded up to 14.29%, they would need 100.03%, and
 * the seventh would wrap. The transparent border keeps its width when an emoji is chosen, so only
 * the colours change.
 */
const styles = StyleSheet.create({
  grid: { ...sheetRows, flexDirection: 'row', flexWrap: 'wrap', rowGap: 4, marginBottom: 6 },
  /** Seven in a row. */
  cell: { width: '14.28%', alignItems: 'center' },
  emoji: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: 'transparent',
    borderRadius: 22,
  },
  chosen: { borderColor: '#FF8176', backgroundColor: C.orangeLight },
});
