/*
 * Renders the end of a scenario session: the shared wording, if one was proposed, and then each
 * card with the answers of both people. The same content goes into one of two frames. A session
 * with an `activityKind` gets the whole outcome and a button for saving a moment on each card. Any
 * other session counts as a game, gets only the summary, and has one such button for the whole
 * game, which `GameCompletion` adds.
 */
import { StyleSheet } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { authorName, persons } from '@/domain/pair/persons';
import type { ScenarioSession } from '@/domain/records/sessions';
import { SaveMomentButton } from '@/features/space/moments/SaveMomentButton';
import { completedScenario } from '@/store/sessions/sessionAnswers';
import { useApp } from '@/store/storeContext';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { ActivityCompletion } from './ActivityCompletion';
import { GameCompletion } from './GameCompletion';
import { NamedAnswer } from './NamedAnswer';
import { scenarioOutcome } from './scenarioOutcome';

type Props = { session: ScenarioSession; onClose: () => void; active?: boolean };

/** Shows every card of a completed session with both answers. Before that, it shows nothing. */
export function ScenarioCompletion({ session, onClose, active = true }: Props) {
  const { state } = useApp();
  const worded = useGenderText();
  // This return has to stay below the hooks: a session can become complete while this is mounted,
  // and React needs the same hooks at each render.
  if (!completedScenario(session)) return null;

  const { id, activityKind, agreementProposal, awardedPoints } = session;
  // Without `awardedPoints` this stays undefined, which is not the same as 0. An award of 2 and 3
  // gives 5, and one of 0 and 0 gives 0, for which `GameCompletion` still shows the balance.
  const points = awardedPoints && (awardedPoints.me ?? 0) + (awardedPoints.partner ?? 0);
  const outcome = scenarioOutcome(session);
  const content = (
    <>
      {agreementProposal?.text ? (
        <Card style={styles.card}>
          <Txt size={13} color={C.muted}>
            Общая формулировка
          </Txt>
          <Txt size={17} weight="serif">
            {agreementProposal.text}
          </Txt>
        </Card>
      ) : null}
      {session.cards.map((card) => (
        <Card key={card.id} style={styles.card}>
          <Txt size={17} weight="serif">
            {worded(card.prompt)}
          </Txt>
          {persons.map((person) => (
            <NamedAnswer
              key={person}
              person={person}
              name={authorName(state, person)}
              value={session.answers[card.id]?.[person]}
              card={card}
              active={active}
            />
          ))}
          {activityKind && (
            <SaveMomentButton source={{ kind: 'question', id, cardId: card.id }} active={active} />
          )}
        </Card>
      ))}
    </>
  );

  return activityKind ? (
    <ActivityCompletion outcome={outcome} points={points} onClose={onClose}>
      {content}
    </ActivityCompletion>
  ) : (
    <GameCompletion summary={outcome.summary} points={points} source={{ kind: 'game', id }} onClose={onClose}>
      {content}
    </GameCompletion>
  );
}

const styles = StyleSheet.create({
  card: { padding: 16, gap: 12 },
});
