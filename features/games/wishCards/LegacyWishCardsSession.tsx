/*
 * Runs one game from the `wish` record that the store holds, and itself keeps just which covering
 * page is open. Every move goes through `send`, which dispatches it, and the next render derives
 * the card, the hint and the footer from the changed record. Without an open card the footer
 * offers to draw, to buy or to end the game. With one it offers to accept or finish the card, or
 * to skip it. The rules, the ledger and the purchase page are mounted inside the same sheet, above
 * the game.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Person } from '@/domain/base/common';
import { memberName, otherPerson } from '@/domain/pair/persons';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { exitCost, useTableExit } from '@/features/games/common/useTableExit';
import { keyboard } from '@/platform/input/keyboard';
import type { WishCardMove } from '@/store/actions';
import { openCard, WISH_PRICE } from '@/store/games/wishCardGame';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { Ledger } from './Ledger';
import { PlayingCard } from './PlayingCard';
import { PointsPanel } from './PointsPanel';
import { PurchasePage } from './PurchasePage';
import { WishRulesPage } from './WishRules';
import { type WishSessionProps, wishAction } from './wishSession';

/** A game with the deck «Табу»: each card is a scene, which a player draws or buys with points. */
export function LegacyWishCardsSession({ game, wish, onClose }: WishSessionProps) {
  const { state, dispatch } = useApp();
  // The results belong together: the sheet takes `closeHandle` and `beforeClose`, the last footer
  // button calls one of the two requests, and `confirmation` has to be rendered inside the sheet.
  const { closeHandle, beforeClose, requestClose, requestEnd, confirmation } = useTableExit(
    game.id,
    true,
    exitCost(game),
  );
  // Undefined means that no page covers the game. One value instead of three flags ensures that
  // two pages can't be open at once.
  const [page, setPage] = useState<'rules' | 'ledger' | 'purchase'>();
  const closePage = () => setPage(undefined);
  const name = (person: Person) => memberName(state, person);
  // The keyboard goes first, because a move can also come from the ledger, where an amount is
  // typed.
  const send = (move: WishCardMove) => {
    keyboard.dismiss();
    dispatch(wishAction(game, move));
  };

  const { turn, cards, history } = wish;
  const card = openCard(wish);
  // An offered card still waits for consent, so the main button sends `offer`. In another phase
  // the same button sends `finish`. Skipping sends `finish` with `skip: true` in both cases.
  const offered = card !== undefined && wish.phase === 'offer';
  // Buying needs the full price on the account of the player whose turn it is: at a price of 20,
  // 19 points leave the button disabled and 20 enable it. The last button asks to end the game
  // once its history has an entry, and before that just to close it.
  const footer = card ? (
    <View style={styles.buttons}>
      <Button
        title={offered ? 'Выбираем этот сценарий' : 'Выполнено'}
        onPress={() => send({ move: offered ? 'offer' : 'finish' })}
      />
      <Button title="Пропустить" variant="ghost" onPress={() => send({ move: 'finish', skip: true })} />
    </View>
  ) : (
    <View style={styles.buttons}>
      <Button title="Вытянуть карту" icon="layers" onPress={() => send({ move: 'draw' })} />
      <Button
        title={`Выбрать желание · ${WISH_PRICE} баллов`}
        variant="secondary"
        disabled={wish.points[turn] < WISH_PRICE}
        onPress={() => setPage('purchase')}
      />
      <Button
        title="Закончить игру"
        variant="ghost"
        onPress={history.length > 0 ? requestEnd : requestClose}
      />
    </View>
  );

  // The counter shows the round being played, which is one more than the history holds. `Math.min`
  // stops it at the size of the deck: with 30 cards and 30 entries it shows 30 / 30, not 31 / 30.
  // An offered card that wasn't purchased is presented as a black one, whose scene the other
  // player chooses.
  return (
    <ActivitySheet
      standard
      scene
      title={game.title}
      footer={footer}
      closeHandle={closeHandle}
      beforeClose={beforeClose}
      onClose={onClose}
    >
      {confirmation}
      <View style={styles.column}>
        <MotionPressable
          role="button"
          aria-label="Правила игры"
          onPress={() => setPage('rules')}
          style={styles.rules}
        >
          <Icon name="book-open" size={18} color={C.sageDark} />
          <Txt weight="medium" color={C.sageDark}>
            Правила игры
          </Txt>
        </MotionPressable>
        <PointsPanel wish={wish} name={name} onPress={() => setPage('ledger')} />
        <Row style={styles.turn}>
          <Txt role="heading" aria-live="polite" size={22} weight="serif" style={styles.whose}>
            {`${name(turn)}, твоя карта`}
          </Txt>
          <Txt size={13} color={C.muted}>
            {`${Math.min(history.length + 1, cards.length)} / ${cards.length}`}
          </Txt>
        </Row>
        {offered && (
          <Txt color={C.muted}>
            {wish.purchased
              ? `Выбрано за ${WISH_PRICE} игровых баллов.`
              : `Чёрная масть: сценарий выбирает ${name(otherPerson(turn))}.`}
          </Txt>
        )}
        {card ? <PlayingCard key={card.id} card={card} person={turn} /> : <ClosedDeck />}
      </View>

      {page === 'rules' && (
        <WishRulesPage wish={wish} onClose={closePage}>
          <Txt color={C.muted}>
            У карты 7♠ в предоставленном исходнике нет полного текста, поэтому она пока не участвует в
            розыгрыше.
          </Txt>
          <Txt color={C.muted}>
            Баллы этой игры ведутся отдельно от общего баланса. Откуп и договорённые обмены доступны в счёте
            игры.
          </Txt>
        </WishRulesPage>
      )}
      {page === 'ledger' && <Ledger points={wish.points} name={name} onMove={send} onClose={closePage} />}
      {page === 'purchase' && (
        <PurchasePage
          wish={wish}
          name={name(turn)}
          onBuy={(cardId) => send({ move: 'purchase', cardId })}
          onClose={closePage}
        />
      )}
    </ActivitySheet>
  );
}

/**
 * Takes the place of the card while none is open. It has no buttons of its own, because drawing
 * and buying are in the footer.
 */
function ClosedDeck() {
  return (
    <Card style={styles.deck}>
      <Icon name="layers" size={36} color={C.gold} />
      <Txt role="heading" size={22} weight="serif" style={styles.centred}>
        Какой сценарий выпадет сейчас?
      </Txt>
      <Txt color={C.muted} style={styles.centred}>
        Вытяни карту или выбери желание за игровые баллы.
      </Txt>
    </Card>
  );
}

/**
 * `whose` takes the free width of its row, which keeps the counter at the far edge. The link to
 * the rules is at least 44 high, so that it stays easy to hit.
 */
const styles = StyleSheet.create({
  column: { gap: 10 },
  rules: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start', gap: 8, minHeight: 44 },
  turn: { gap: 12, marginTop: 6 },
  whose: { flex: 1 },
  deck: { alignItems: 'center', gap: 10, padding: 26 },
  centred: { textAlign: 'center' },
  buttons: { gap: 8 },
});
