/*
 * Puts the screen of one game together: progress, score, deck and footer, and at most one layer
 * over them. A move from the footer or a sheet goes to `send`. While it is `pending`, the deck is
 * given the face that will follow, and `finishSwipe` is called when the front card has left. The
 * cards and the score are drawn from `wish`, so the state kept in here is just which layer was
 * opened, and at which revision.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { memberName, otherPerson } from '@/domain/pair/persons';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { GameScoreRow } from '@/features/games/common/GameScoreRow';
import { exitCost, useTableExit } from '@/features/games/common/useTableExit';
import { useLatest } from '@/platform/running/useLatest';
import { useApp } from '@/store/storeContext';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { BuyoutSheet } from './BuyoutSheet';
import { DarkOneDeck } from './DarkOneDeck';
import { DarkOneFooter } from './DarkOneFooter';
import { awaitsReveal, faceAfter } from './darkOneStep';
import { RubySeriesProgress } from './RubySeriesProgress';
import { TaskDoneSheet } from './TaskDoneSheet';
import { useSwipedMove } from './useSwipedMove';
import { WishRulesPage } from './WishRules';
import type { WishSessionProps } from './wishSession';

/**
 * Shown inside the general rules page. The rewards and the number of rounds are written out as
 * text, so a change to these rules in the code has to be repeated here.
 */
const OWN_RULES =
  'Вопросы идут по одному, а подчинение открывается после оценки второго ответа. Если есть ошибка, выполни подчинение или откупись: баллы достанутся партнёру. Платить нечем – подчинение можно пропустить. Если оба ответа верны, подчинение можно выполнить за указанную награду или пропустить. Джокеры открываются без вопросов. За карту без стоимости награды нет. Три раунда приносят +5 рубинов в общий баланс, в пределах дневного лимита игр. Раунд – это два ответа и выполненное подчинение.';

/**
 * `opened` holds a single one of these, so opening one replaces another.
 */
type Layer = 'rules' | 'buyout' | 'done';

/** A game with the deck «Искушение»: each card has two questions about the partner, and then a task. */
export function DarkOneSession({ game, wish, onClose }: WishSessionProps) {
  const { state } = useApp();
  const insets = useSafeAreaInsets();
  const { fontScale } = useWindowDimensions();
  const { closeHandle, beforeClose, requestClose, requestEnd, confirmation } = useTableExit(
    game.id,
    true,
    exitCost(game),
  );
  // `pending` is the move whose card is still on its way out, and undefined at other times. `deck`
  // and `finishSwipe` are handed to the deck, which starts the movement through the one and
  // reports its end through the other.
  const { deck, send, finishSwipe, pending } = useSwipedMove(game);
  // These follow the turn, not the owner of the phone, so the two names swap when the turn passes
  // to the other player.
  const names = { turn: memberName(state, wish.turn), other: memberName(state, otherPerson(wish.turn)) };

  // The `revision` rises with every move. So what is open over the game, such as the rules, closes with the next move.
  const [opened, setOpened] = useState<{ layer: Layer; revision: number }>();
  // Rules opened at revision 7 are shown while the game is at 7. At 8 the stored entry no longer
  // matches and is ignored, so no effect has to clear it. A pending move hides the layer even
  // earlier, before the revision has risen.
  const layer = opened?.revision === game.revision && !pending ? opened.layer : undefined;
  const open = (what: Layer) => setOpened({ layer: what, revision: game.revision });
  const closeLayer = () => setOpened(undefined);
  // Gets the revision that was shown when the sheet was confirmed. If the game has moved on since
  // then, nothing is sent, or the confirmation would finish a task other than the one the player
  // saw.
  const finish = useLatest((confirmedAt: number) => {
    if (confirmedAt === game.revision) send({ move: 'finish' });
  });

  // This step has no button: the move goes out by itself as soon as `awaitsReveal` holds. The
  // effect depends on the boolean rather than on `wish`, so a new `wish` object with the same
  // answer doesn't send the move a second time.
  const reveals = awaitsReveal(wish);
  useEffect(() => {
    if (reveals) send({ move: 'reveal' });
  }, [reveals, send]);

  return (
    <ActivitySheet
      standard
      scene
      // With larger letters, the buttons don't fit on a low screen.
      scroll={fontScale > 1}
      title={
        <Txt
          role="heading"
          size={23}
          weight="serif"
          lines={1}
          maxFontSizeMultiplier={GROWTH.bar}
          style={styles.title}
        >
          {game.title}
        </Txt>
      }
      headerButtonSize={44}
      headerRight={
        <GlassPressable
          role="button"
          aria-label="Правила игры"
          // Disabled while a card is moving away, since the rules can't open then.
          disabled={pending !== undefined}
          onPress={() => open('rules')}
          style={styles.rules}
        >
          <Txt weight="semi" maxFontSizeMultiplier={GROWTH.bar}>
            Правила
          </Txt>
        </GlassPressable>
      }
      contentStyle={[styles.content, { paddingBottom: Math.max(insets.bottom, 16) }]}
      closeHandle={closeHandle}
      beforeClose={beforeClose}
      onClose={onClose}
    >
      {confirmation}
      <RubySeriesProgress
        label="Прогресс игры"
        showLabel={false}
        completed={wish.ratings.filter((rating) => rating !== null).length}
      />
      <GameScoreRow scores={wish.points} turn={wish.turn} />
      <DarkOneDeck
        wish={wish}
        name={names.turn}
        coming={pending && faceAfter(wish, pending, names)}
        contentKey={`${game.id}:${game.revision}`}
        active={layer !== 'rules'}
        commands={deck}
        onLeft={finishSwipe}
      />
      <DarkOneFooter
        wish={wish}
        names={names}
        onMove={send}
        onDone={() => open('done')}
        onBuyout={() => open('buyout')}
        onLeave={wish.history.length > 0 ? requestEnd : requestClose}
      />
      {layer === 'rules' && (
        <WishRulesPage wish={wish} onClose={closeLayer}>
          <Txt>{OWN_RULES}</Txt>
        </WishRulesPage>
      )}
      {layer === 'buyout' && (
        <BuyoutSheet
          wish={wish}
          otherName={names.other}
          onPay={(amount) => send({ move: 'buyout', amount })}
          onClose={closeLayer}
        />
      )}
      {layer === 'done' && (
        <TaskDoneSheet name={names.turn} onDone={() => finish(game.revision)} onClose={closeLayer} />
      )}
    </ActivitySheet>
  );
}

/**
 * The radius of the rules button is half its height, 44 / 2 = 22, which makes its ends round. A
 * change of one needs the other.
 */
const styles = StyleSheet.create({
  title: { flex: 1, minWidth: 0 },
  rules: {
    justifyContent: 'center',
    height: 44,
    paddingHorizontal: 16,
    borderRadius: 22,
    backgroundColor: C.cardRaised,
  },
  content: { gap: 6, paddingTop: 8 },
});
