/*
 * Lets a player pick a card from the deck, read it in full and pay for it. The choice stays local
 * until the button calls `onBuy` with the card's id. `SidePage` then closes the page by itself, so
 * the purchase reaches the store while this page is still mounted, and the page has to stay
 * correct through that change.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { countedNoun } from '@/domain/language/countedNoun';
import { otherPerson } from '@/domain/pair/persons';
import type { WishCard, WishCardGame } from '@/domain/records/games';
import { WISH_PRICE } from '@/store/games/wishCardGame';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { cardColor, cardName, PlayingCard } from './PlayingCard';
import { SidePage } from './SidePage';

type Props = { wish: WishCardGame; name: string; onBuy: (cardId: string) => void; onClose: () => void };

/** The whole deck lies open, and the player can buy one card from it. */
export function PurchasePage({ wish, name, onBuy, onClose }: Props) {
  // Undefined until the first tap, which keeps the button disabled. A later tap replaces the
  // choice, but none clears it.
  const [chosen, setChosen] = useState<WishCard>();
  // With the purchase the turn passes to the partner, but this page, which is still closing, keeps showing the buyer.
  const [buyer] = useState({ name, person: wish.turn });
  // The player is frozen but the score is live: a buyer with 21 points sees 1 after paying 20.
  // With `wish.turn` here, the line would jump to the partner's score.
  const points = wish.points[buyer.person];
  // The preview speaks to the buyer's partner, who has the turn after the purchase and sees the
  // same card in the game. Its `key` makes each newly chosen card turn over again.
  return (
    <SidePage
      title="Выбрать желание"
      button={`Предложить · ${WISH_PRICE} баллов`}
      disabled={!chosen || points < WISH_PRICE}
      onPress={() => chosen && onBuy(chosen.id)}
      onClose={onClose}
    >
      <Txt
        color={C.muted}
      >{`${buyer.name} · ${points} ${countedNoun(points, 'игровой балл', 'игровых балла', 'игровых баллов')}`}</Txt>
      <View role="radiogroup" style={styles.deck}>
        {wish.cards.map((card) => (
          <MotionPressable
            key={card.id}
            role="radio"
            aria-label={cardName(card)}
            aria-checked={card.id === chosen?.id}
            onPress={() => setChosen(card)}
            style={[styles.chip, card.id === chosen?.id && styles.chosen]}
          >
            <Txt weight="semi" color={cardColor(card)}>
              {cardName(card)}
            </Txt>
          </MotionPressable>
        ))}
      </View>
      {chosen && <PlayingCard key={chosen.id} card={chosen} person={otherPerson(buyer.person)} />}
    </SidePage>
  );
}

/**
 * The transparent border reserves its width, so a chip keeps its size when the choice colours it.
 */
const styles = StyleSheet.create({
  deck: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  chip: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 44,
    minHeight: 44,
    paddingHorizontal: 4,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: 'transparent',
    backgroundColor: C.cardRaised,
  },
  chosen: { borderColor: C.orange, backgroundColor: C.orangeLight },
});
