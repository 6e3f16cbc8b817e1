/*
 * Shows the card of the current step and, when there is one, the card behind it. The step is
 * derived from `wish`, and together with the length of the history it gives a running number that
 * sets the colours and tells `useCardFocus` that a new card is in front. The movement itself
 * belongs to `ActivityDeck`, which the parent steers through `commands` and which reports back
 * through `onLeft`.
 */
import { type Ref, useRef, useState } from 'react';
import { StyleSheet, type Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { WishCardGame } from '@/domain/records/games';
import { ActivityDeck, type DeckCommands } from '@/features/activities/deck/ActivityDeck';
import { ActivityPortalFace } from '@/features/activities/deck/ActivityPortalFace';
import { useCardFocus } from '@/features/activities/deck/useCardReading';
import { stackColor } from '@/ui/activity/cardPalettes';
import { activityStackFrame, stackCardSize } from '@/ui/activity/cardStack';
import { useActivityViewport } from '@/ui/viewport/activityViewport';
import { darkOneStep, type Face, faceOf, steps } from './darkOneStep';

type Props = {
  wish: WishCardGame;
  name: string;
  /** The text of the next card, which comes up while the front card moves away. */
  coming?: Face;
  /**
   * Identifies what the front card shows. The session builds it from the game's id and revision,
   * so it changes with each move.
   */
  contentKey: string;
  active: boolean;
  commands: Ref<DeckCommands>;
  onLeft: () => void;
};

/** Every step of a round is a card of its own colour. A finger can drag the card, but only the buttons lead on. */
export function DarkOneDeck({ wish, name, coming, contentKey, active, commands, onLeft }: Props) {
  const viewport = useActivityViewport();
  const insets = useSafeAreaInsets();
  const frame = activityStackFrame(viewport.width, viewport.height, insets.top, insets.bottom);
  // The front face reports this after it has been laid out, and the deck needs it to handle a card
  // whose text scrolls.
  const [scrollable, setScrollable] = useState(false);

  const step = darkOneStep(wish);
  // Numbers the cards through the whole game, so that neighbouring steps differ also across
  // rounds. If `steps` had four entries, the second step of the third round would get 2 * 4 + 1 =
  // 9.
  const stackIndex = wish.history.length * steps.length + steps.indexOf(step);
  const title = useRef<Text>(null);
  useCardFocus({ title, contentKey: `${stackIndex}`, isCurrent: active });
  // Shared by the front card and the one behind, so that both have the same size and address the
  // same player.
  const paper = {
    ...stackCardSize(viewport.width, frame),
    footerHeight: 12,
    genderPerson: wish.turn,
  };
  // Takes the colour of the next number, which is the front card's own colour once the following
  // step is reached.
  const behind = { ...paper, preview: true, stackColor: stackColor(stackIndex + 1) };
  // During a question, a blank card already lies behind the front one. In other steps it appears
  // only with `coming`, and its text waits for `coming` in either case.
  const asking = step === 'first question' || step === 'second question';
  return (
    <View style={[styles.area, { minHeight: paper.height }]}>
      <View style={{ width: paper.width }}>
        <ActivityDeck
          dragOnly
          canNext
          commands={commands}
          contentKey={contentKey}
          height={paper.height}
          active={active}
          swipeEnabled={active}
          scrollable={scrollable}
          stackIndex={stackIndex}
          nextCount={step === 'first question' ? 1 : 0}
          next={asking || coming ? <ActivityPortalFace {...behind} layer="shape" /> : undefined}
          nextText={coming && <ActivityPortalFace {...behind} {...coming} layer="text" />}
          onNavigate={onLeft}
        >
          <ActivityPortalFace
            {...paper}
            {...faceOf(wish, step, name)}
            titleRef={title}
            active={active}
            stackColor={stackColor(stackIndex)}
            onScrollableChange={setScrollable}
          />
        </ActivityDeck>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  // The margin leaves room for the card behind, which peeks out at the top.
  area: { flex: 1, alignItems: 'center', justifyContent: 'center', marginTop: 14 },
});
