import { StyleSheet, View } from 'react-native';
import { STACK_FOOTER_HEIGHT } from '@/ui/activity/cardStack';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import type { CardDirection } from './cardSwipe';

type Props = {
  color: string;
  active: boolean;
  canPrevious: boolean;
  canNext: boolean;
  onGo: (direction: CardDirection) => void;
};

/** Shows at the bottom of the first card that there are more, with arrows that lead to them. */
export function SwipeFooter({ color, active, canPrevious, canNext, onGo }: Props) {
  const arrow = (direction: CardDirection, leadsToCard: boolean) => (
    <GlassPressable
      role="button"
      aria-label={direction === 1 ? 'Следующая карточка' : 'Предыдущая карточка'}
      disabled={!leadsToCard || !active}
      onPress={() => onGo(direction)}
      style={[styles.arrow, !leadsToCard && styles.faint]}
    >
      <Icon name={direction === 1 ? 'chevron-right' : 'chevron-left'} size={18} color={color} />
    </GlassPressable>
  );
  return (
    <View style={styles.footer}>
      {arrow(-1, canPrevious)}
      <Txt color={color}>Листай</Txt>
      {arrow(1, canNext)}
    </View>
  );
}

const styles = StyleSheet.create({
  footer: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 8,
    height: STACK_FOOTER_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
  },
  arrow: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  faint: { opacity: 0.25 },
});
