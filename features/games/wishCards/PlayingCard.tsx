import { Image, StyleSheet, useWindowDimensions } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { useGenderText } from '@/cloud/account/useGenderText';
import type { Person } from '@/domain/base/common';
import type { WishCard } from '@/domain/records/games';
import { wishArtwork } from '@/features/activities/dates/wishArtwork';
import { useEntrance } from '@/features/games/common/useEntrance';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

export function cardName({ id, joker, rank, suit }: WishCard): string {
  if (joker) return 'Джокер';
  return rank && suit ? rank + suit : `Карта ${id.slice(-2)}`;
}

export const cardColor = ({ color }: WishCard): string => (color === 'red' ? C.orange : C.ink);

/** The height that the game's header, its buttons and the first lines of a scene need beside the picture. */
const AROUND_ARTWORK = 620;

type Props = {
  card: WishCard;
  /** The person to whom the text speaks, if that isn't the owner of the phone. */
  person?: Person;
};

/** A card of the deck «Табу». It turns over when it is mounted, so give each card its own `key`. */
export function PlayingCard({ card, person }: Props) {
  const worded = useGenderText(person);
  const entrance = useEntrance(380);
  const turning = useAnimatedStyle(() => ({
    transform: [{ perspective: 1400 }, { rotateY: `${-70 * (1 - entrance.get())}deg` }],
  }));
  const artwork = wishArtwork[card.id];
  // On a low screen the picture gets smaller, so that the text of the scene begins above the buttons.
  const artworkHeight = Math.min(270, Math.max(120, useWindowDimensions().height - AROUND_ARTWORK));
  const name = { size: 26, weight: 'serif', color: cardColor(card), children: cardName(card) } as const;
  return (
    <Animated.View testID="playing-card" style={[styles.card, turning]}>
      <Row style={styles.top}>
        <Txt {...name} />
        <Txt size={13} weight="medium" color={C.muted} style={styles.deck}>
          Табу
        </Txt>
      </Row>
      {artwork && (
        <Image
          aria-hidden
          source={artwork}
          resizeMode="contain"
          style={[styles.artwork, { height: artworkHeight }]}
        />
      )}
      <Txt size={16}>{worded(card.task)}</Txt>
      {card.suit ? <Txt {...name} aria-hidden style={styles.corner} /> : null}
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: 12,
    padding: 20,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: C.line,
    backgroundColor: '#0F0C0E',
  },
  top: { justifyContent: 'space-between' },
  deck: { letterSpacing: 1.2 },
  // The pictures fade into this colour at their edges.
  artwork: { width: '100%', borderRadius: 16, backgroundColor: '#21161E' },
  corner: { alignSelf: 'flex-end', transform: [{ rotate: '180deg' }] },
});
