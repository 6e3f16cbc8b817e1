import { StyleSheet, View } from 'react-native';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, CONTROL, GROWTH } from '@/ui/tokens';
import type { Pairing } from './usePairing';

const tabs = [
  { scene: 'invite', title: 'Пригласить' },
  { scene: 'join', title: 'Ввести код' },
] as const;

/** The choice between inviting the partner and typing the code of their invitation. */
export function PairTabs({ pairing }: { pairing: Pairing }) {
  return (
    <View role="tablist" style={styles.tabs}>
      {tabs.map(({ scene, title }) => {
        const selected = scene === pairing.scene;
        return (
          <MotionPressable
            key={scene}
            role="tab"
            aria-label={title}
            aria-selected={selected}
            disabled={pairing.busy}
            onPress={() => pairing.open(scene)}
            style={[styles.tab, selected && styles.selected]}
          >
            <Txt
              weight="medium"
              maxFontSizeMultiplier={GROWTH.heading}
              color={selected ? C.ink : C.muted}
              style={styles.title}
            >
              {title}
            </Txt>
          </MotionPressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  tabs: {
    flexDirection: 'row',
    gap: 4,
    padding: 3,
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: CONTROL.radius,
  },
  tab: {
    flex: 1,
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 8,
    borderRadius: 22,
  },
  selected: { backgroundColor: C.cardRaised },
  title: { textAlign: 'center' },
});
