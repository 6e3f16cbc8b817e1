/*
 * Shows the two scores of a game side by side as one pressable panel. It keeps no state: the
 * scores and the turn come from `wish`, so the highlight moves as soon as the store passes the
 * turn.
 */
import { StyleSheet, View } from 'react-native';
import type { Person } from '@/domain/base/common';
import { countedNoun } from '@/domain/language/countedNoun';
import type { WishCardGame } from '@/domain/records/games';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = { wish: WishCardGame; name: (person: Person) => string; onPress: () => void };

/** The points of both players. The one whose turn it is stands out. A press opens the `Ledger`. */
export function PointsPanel({ wish: { points, turn }, name, onPress }: Props) {
  // The order is fixed, so the halves don't swap places when the turn changes. The noun is chosen
  // for each score separately, since Russian needs «1 балл», «2 балла» and «5 баллов».
  return (
    <GlassPressable role="button" aria-label="Баллы игры" onPress={onPress} style={styles.panel}>
      {(['me', 'partner'] as const).map((person) => (
        <View key={person} style={styles.half}>
          <Txt size={13} weight="medium" lines={1} color={person === turn ? C.gold : C.muted}>
            {name(person)}
          </Txt>
          <Txt size={13} color={C.muted}>
            <Txt size={22} weight="serif" color={person === turn ? C.ink : C.muted}>
              {points[person]}
            </Txt>
            {` ${countedNoun(points[person], 'балл', 'балла', 'баллов')}`}
          </Txt>
        </View>
      ))}
      <Icon name="sliders" size={18} color={C.muted} />
    </GlassPressable>
  );
}

/**
 * With `minWidth: 0` a half can become narrower than its text, so a long name is cut to its one
 * line and doesn't push the icon out.
 */
const styles = StyleSheet.create({
  panel: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 18,
    paddingVertical: 12,
    borderRadius: 20,
    backgroundColor: C.card,
  },
  half: { flex: 1, minWidth: 0, gap: 2 },
});
