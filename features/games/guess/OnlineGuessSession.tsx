import { isOffline } from '@/cloud/outbox/outboxItems';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { memberName } from '@/domain/pair/persons';
import { GameStatusSheet } from '@/features/games/common/GameStatusSheet';
import { LostConnection } from '@/features/games/common/LostConnection';
import { wasAbandoned } from '@/store/games/guessRounds';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { usePartnerUpdates } from '@/ui/activity/activityWatches';
import { Button } from '@/ui/kit/Button';
import { useSync } from '@/ui/sync/syncContext';
import { GuessChoices } from './GuessChoices';
import { GuessCard, GuessFrame, type GuessViewProps, useGuessExit } from './GuessFrame';
import { GuessRoundAnswers } from './GuessRoundAnswers';
import { GuessSession } from './GuessSession';
import { roundPlace } from './guessNavigation';
import { type GuessPresentation, guessPresentation, nextLabel, revealedCard } from './guessPresentation';
import { guessStatus, partnerInvitation } from './guessStatus';

type Props = GuessViewProps & { active: boolean };

/** A game on two phones: both pick at the same time, and neither sees a pick until both have. */
export function OnlineGuessSession({ active, ...view }: Props) {
  // A finished game is shown in the same way, whether it was played on one phone or on two.
  if (view.session.stage === 'complete' || wasAbandoned(view.session)) return <GuessSession {...view} />;
  return <Play {...view} active={active} />;
}

function Play({ active, ...view }: Props) {
  const { session, onClose, embedded } = view;
  const { state, dispatch } = useApp();
  const offline = useSync(({ status }) => isOffline(status));
  // While the person is being asked whether to leave, a move of the partner can replace the sheet that is open.
  // `requestClose` closes the one that is open when the person answers.
  const { closeHandle, requestClose, confirmation } = useGuessExit(view);
  const status = guessStatus(state, session, view.ownWager);
  const other = partnerInvitation(state, session);
  usePartnerUpdates(active && status !== null && !status.invited);

  const { id, index, stage } = session;
  const round = stage === 'invited' ? null : guessPresentation(state, session);
  const following = guessPresentation(state, session, index + 1);
  const open = stage === 'reveal';
  const answering = round?.target === state.activePerson;
  const promptFor = ({ target, prompt, guessPrompt }: GuessPresentation) =>
    target === state.activePerson ? prompt : guessPrompt;
  const adultConsent = adultActivityAllowed(state);
  const next = () => dispatch({ type: 'GUESS_NEXT', id, index });

  const navigation = round && {
    ...roundPlace(session, index),
    showHint: open,
    canNext: open && !status,
    next,
    nextPreview: following ? { title: promptFor(following) } : undefined,
  };
  const face =
    round &&
    (open
      ? revealedCard(session, round)
      : { title: promptFor(round), description: answering ? round.selfInstruction : round.guessInstruction });
  return (
    <GuessFrame
      choosing={!open}
      embedded={embedded}
      navigation={navigation}
      closeHandle={status ? undefined : closeHandle}
      beforeClose={requestClose}
      onClose={onClose}
    >
      {/* If the person swipes the card away while the partner still reads it, the same card has to come back. The other
          `key` mounts it anew. */}
      {face && <GuessCard key={open && status ? 'waiting' : 'playing'} {...face} session={session} />}
      {open && <GuessRoundAnswers session={session} />}
      {status ? (
        <GameStatusSheet
          icon="clock"
          title={status.title}
          description={
            other
              ? `${memberName(state, other.first)} тоже приглашает: «${other.title}».`
              : status.description
          }
          closeHandle={closeHandle}
          beforeClose={requestClose}
          onClose={onClose}
        >
          {confirmation}
          {status.invited ? (
            <Button
              prominent
              title="Присоединиться"
              disabled={session.adult && !adultConsent}
              onPress={() => dispatch({ type: 'GUESS_JOIN', id, adultConsent })}
            />
          ) : (
            <>
              {other && (
                <Button prominent title="Посмотреть приглашение" onPress={() => view.onGame?.(other.id)} />
              )}
              <Button title="Закрыть" variant="secondary" onPress={requestClose} />
            </>
          )}
        </GameStatusSheet>
      ) : (
        <>
          {confirmation}
          {offline && (
            <ActivityActions fullWidth order={-1}>
              <LostConnection />
            </ActivityActions>
          )}
          {open ? (
            <ActivityActions fullWidth>
              <Button title={nextLabel(session)} onPress={next} />
            </ActivityActions>
          ) : (
            <GuessChoices
              session={session}
              onChoose={(option) =>
                dispatch({ type: 'GUESS_CHOOSE', id, index, stage: answering ? 'self' : 'guess', option })
              }
            />
          )}
        </>
      )}
    </GuessFrame>
  );
}
