import { type ReactNode, useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { authorName, memberName, otherPerson } from '@/domain/pair/persons';
import type { GuessGame } from '@/domain/records/games';
import type { Person } from '@/domain/records/pairState';
import { NamedAnswer } from '@/features/activities/answers/NamedAnswer';
import { matchStatus } from '@/features/activities/deck/MatchChip';
import { announce } from '@/platform/screen/announce';
import { LinearGradient } from '@/platform/screen/gradient';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { activityStackFrame, STACK_BODY_INSET, STACK_HEADER_HEIGHT } from '@/ui/activity/cardStack';
import { Card } from '@/ui/kit/Card';
import { C, CONTROL } from '@/ui/tokens';
import { useActivityViewport } from '@/ui/viewport/activityViewport';
import { type GuessPresentation, guessPresentation } from './guessPresentation';

type Props = { session: GuessGame; index?: number };

/** Shows the true answer and the guess below the card, once both partners have chosen. */
export function GuessRoundAnswers({ session, index: asked }: Props) {
  const { state } = useApp();
  const index = asked ?? session.index;
  const round = guessPresentation(state, session, index);
  useSpokenOutcome(round);
  if (round?.actual === undefined || round.guess === undefined) return null;

  const card = { id: round.id, prompt: round.prompt, options: round.options };
  const pick = (person: Person, value: string) => (
    <Card style={styles.pick}>
      <NamedAnswer active person={person} name={authorName(state, person)} value={value} card={card} />
    </Card>
  );
  return (
    <ActivityActions fullWidth order={-1}>
      <UnderCard key={`${session.id}:${index}`}>
        {pick(round.target, round.actual)}
        {pick(otherPerson(round.target), round.guess)}
      </UnderCard>
    </ActivityActions>
  );
}

/** Has a screen reader say the result of the round. On its own, it would only read the question on the card. */
function useSpokenOutcome(round: GuessPresentation | null) {
  const { state } = useApp();
  let outcome = '';
  if (round?.matched !== undefined) {
    const { target, matched, actual, guess } = round;
    const said = `${memberName(state, target)}: ${actual}\n${memberName(state, otherPerson(target))}: ${guess}`;
    outcome = `${matchStatus(matched)}\n${said}`;
  }
  useEffect(() => {
    if (outcome) announce(outcome);
  }, [outcome]);
}

/** An edge of the list fades out only if more pixels than this are hidden behind it. */
const SLACK = 2;
const CLEAR = `${C.paper}00`;

/** Fills the room between the card and the button. If its content needs more, it scrolls. */
function UnderCard({ children }: { children: ReactNode }) {
  const { width, height } = useActivityViewport();
  const { top, bottom } = useSafeAreaInsets();
  const [offset, setOffset] = useState(0);
  const [visible, setVisible] = useState(0);
  const [content, setContent] = useState(0);

  // The bar of the rounds (22) and the score (36) stand between the header and the card.
  const cardTop = Math.max(top, 8) + STACK_HEADER_HEIGHT + STACK_BODY_INSET + 22 + 36;
  const cardBottom = cardTop + activityStackFrame(width, height, top, bottom).cardHeight;
  const buttonTop = height - Math.max(bottom, 16) - CONTROL.height;
  const maxHeight = Math.max(80, buttonTop - 10 - (cardBottom + 26) - 4);
  return (
    <View>
      <ScrollView
        testID="guess-round-answers"
        nestedScrollEnabled
        scrollEventThrottle={16}
        onLayout={(event) => setVisible(event.nativeEvent.layout.height)}
        onContentSizeChange={(_, size) => {
          setContent(size);
          setOffset(0);
        }}
        onScroll={(event) => setOffset(event.nativeEvent.contentOffset.y)}
        style={{ maxHeight }}
        contentContainerStyle={styles.list}
      >
        {children}
      </ScrollView>
      {offset > SLACK && <LinearGradient colors={[C.paper, CLEAR]} style={[styles.fade, { top: 0 }]} />}
      {content - visible - offset > SLACK && (
        <LinearGradient colors={[CLEAR, C.paper]} style={[styles.fade, { bottom: 0 }]} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: 8 },
  pick: { paddingHorizontal: 14, paddingVertical: 8 },
  fade: { position: 'absolute', left: 0, right: 0, height: 18, pointerEvents: 'none' },
});
