import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isOffline, isPermanent } from '@/cloud/outbox/outboxItems';
import { scenarioStepRevealed } from '@/domain/activities/questionSteps';
import type { PairState } from '@/domain/records/pairState';
import { activitySubmissionAccepted, activitySubmissionPhase, answers } from '@/host/state/submissionPhase';
import { successHaptic } from '@/platform/input/haptic';
import { useLatest } from '@/platform/running/useLatest';
import { arrivedIn, lateAnswer, type SubmissionTarget } from '@/store/sessions/arrivedAnswer';
import { useApp } from '@/store/storeContext';
import { NoticeContext } from '@/ui/notices/noticeContext';
import { type Fate, refusalOf } from '@/ui/sync/fate';
import { refusalNotice } from '@/ui/sync/refusal';
import { sentOnceConnected, useSync } from '@/ui/sync/syncContext';

export const savingMessage = 'Сохраняем ответ…';
export const bothMessage = 'Оба ответа уже в чате';

type Options = {
  /** Whether the screen is the one that the person sees. */
  active: boolean;
  /** Called once the server has the answer, with the answer as it is stored there. */
  onSaved: (target: SubmissionTarget) => void;
  /**
   * Called once this device shows the answer, mostly before the server has it. If this is set, answers are followed
   * even while the screen isn't `active`, and a notice tells the person if one has failed.
   */
  onAccepted?: (target: SubmissionTarget) => void;
  /** Shown in place of `savedMessage`, and earlier: as soon as this device has the answer. */
  acceptedMessage?: string;
  savedMessage?: string;
  /** The answer that the card has already. It may still be on its way to the server. */
  given?: SubmissionTarget;
  /** While the cards can't be moved, `onAccepted` isn't called, because it may lead to the next card. */
  locked?: boolean;
};

export type ActivitySubmission = {
  /** An answer given here that the server doesn't have yet. */
  pending: SubmissionTarget | undefined;
  /** What has become of the `pending` answer, or if there is none, of the `given` one. */
  phase: Fate | undefined;
  /** The answer that the server has refused: the `pending` one, or else the `given` one. */
  failed: SubmissionTarget | undefined;
  /** Call this before you dispatch an answer. If it returns false, don't: another answer to this card is on its way. */
  begin: (target: SubmissionTarget) => boolean;
  retry: () => void;
  /** Stops following the answer, as the person is going to give another one. */
  forget: (target: SubmissionTarget) => void;
};

const answerOf = ({ sessionId: id, ...answer }: SubmissionTarget) =>
  ({ type: 'SCENARIO_ANSWER', id, ...answer }) as const;

/** An answer on its way, and what has been done about it already, so that nothing is done twice. */
type Flight = { target: SubmissionTarget; told?: string; accepted?: boolean; failed?: boolean };

export const sameCard = (a: SubmissionTarget, b: SubmissionTarget) =>
  a.sessionId === b.sessionId && a.cardId === b.cardId && a.person === b.person;

/** Follows answers from the tap until the server has them. The screen itself dispatches them. */
export function useActivitySubmission(options: Options): ActivitySubmission {
  const { active, locked = false, savedMessage = 'Ответ сохранён', given } = options;
  const { state, toast } = useApp();
  const notices = useContext(NoticeContext)?.queue;
  const [begun, setBegun] = useState<readonly SubmissionTarget[]>([]);
  // Undefined until an answer is given, so that the screen isn't rendered again at every change of the outbox.
  const sync = useSync((now) => (begun.length ? now : undefined));
  const retryOutbox = useSync((now) => now.retry);
  const offline = useSync(({ status }) => isOffline(status));
  const givenPhase = useSync((now) => given && activitySubmissionPhase(given, now));
  // A ref and not state, or two taps within one frame would both get through.
  const flights = useRef<Flight[]>([]);

  const followsAway = options.onAccepted !== undefined;
  const follows = (target: SubmissionTarget) =>
    (active || followsAway) && target.person === state.activePerson;
  const targets = begun.filter(follows);

  const canonical = useCanonicalAnswers(begun, sync?.confirmedState);
  const followed = targets.flatMap((target) => {
    if (!sync) return [];
    const known = canonical(target);
    const answer = known ?? target.answer;
    const fate = activitySubmissionPhase({ ...target, answer }, sync);
    // The server stores the photo of an answer under a new address. Until `canonical` has found that address, the
    // stored answer looks like a different one, and `fate` is "overtaken".
    const phase: Fate = fate === 'overtaken' && known === undefined ? 'saving' : fate;
    return { target, phase, answer, isShown: fate === 'saved' || activitySubmissionAccepted(target, state) };
  });

  const flightOf = (target: SubmissionTarget) => flights.current.find((flight) => flight.target === target);
  const tell = (flight: Flight, message: string) => {
    flight.told = message;
    toast(message);
    successHaptic();
  };
  // The notice about an answer may still be on the screen when the server replies or the connection is lost. If what it
  // says isn't true then, its text is changed.
  const correct = (flight: Flight, message: string) => {
    const { told } = flight;
    if (!told || told === message) return;
    notices?.reword(told, message);
    flight.told = message;
  };
  const accept = useLatest((accepted: SubmissionTarget) => {
    const flight = flightOf(accepted);
    if (!flight || flight.accepted) return;
    flight.accepted = true;
    if (options.acceptedMessage) tell(flight, offline ? sentOnceConnected : options.acceptedMessage);
    options.onAccepted?.(accepted);
  });
  const wait = useLatest((target: SubmissionTarget) => {
    const flight = flightOf(target);
    if (flight) correct(flight, sentOnceConnected);
  });
  const refuse = useLatest((target: SubmissionTarget) => {
    const flight = flightOf(target);
    if (!flight || flight.failed) return;
    flight.failed = true;
    const code = refusalOf({ isIn: answers(target) }, sync?.items ?? []);
    const message =
      code && isPermanent(code)
        ? refusalNotice(code, answerOf(target))
        : 'Не удалось отправить ответ. Можно повторить.';
    correct(flight, message);
    if (followsAway) toast(message);
  });
  const end = useLatest((ended: readonly SubmissionTarget[]) => {
    flights.current = flights.current.filter(({ target }) => !ended.includes(target));
    setBegun((before) => before.filter((target) => !ended.includes(target)));
  });
  /**
   * Stops following an answer that reached the server too late and changed nothing there. Corrects an earlier notice
   * about the answer, if one is still on the screen.
   */
  const giveUp = useLatest((target: SubmissionTarget) => {
    const flight = flightOf(target);
    const late = sync && lateAnswer(sync.confirmedState, answerOf(target));
    if (flight && late) correct(flight, late.notice);
    end([target]);
  });
  const save = useLatest((saved: SubmissionTarget, answer: string) => {
    const flight = flightOf(saved);
    if (!flight || !sync) return;
    const { told } = flight;
    const session = arrivedIn(sync.confirmedState, { ...saved, answer });
    const isOpen =
      session?.interaction !== 'one-way' && session && scenarioStepRevealed(session, saved.cardId);
    if (!told) tell(flight, savedMessage);
    else if (told === savingMessage || told === sentOnceConnected)
      correct(flight, isOpen ? bothMessage : savedMessage);
    end([saved]);
    options.onSaved({ ...saved, answer });
  });

  // A layout effect: otherwise a deck that goes on to the next card would first show the answered one for a moment.
  useLayoutEffect(() => {
    if (!active || locked || !followsAway) return;
    for (const { target, isShown } of followed) if (isShown) accept(target);
  }, [followed, active, locked, followsAway, accept]);
  useEffect(() => {
    for (const { target, phase, answer } of followed) {
      if (phase === 'saved') save(target, answer);
      else if (phase === 'waiting') wait(target);
      else if (phase === 'refused') refuse(target);
      else if (phase === 'overtaken') giveUp(target);
    }
  }, [followed, save, refuse, wait, giveUp]);
  useEffect(() => {
    const left = begun.filter((target) => !targets.includes(target));
    if (left.length) end(left);
  }, [begun, targets, end]);

  const shown = followed.find(({ phase }) => phase === 'refused') ?? followed.at(-1);
  const pendingFailed = shown?.phase === 'refused' ? shown.target : undefined;
  const failed = pendingFailed ?? (givenPhase === 'refused' ? given : undefined);
  return {
    pending: shown?.target,
    phase: shown ? shown.phase : givenPhase,
    failed,
    begin(next) {
      // Refuses the second of two taps in one frame. The answer of the first is in `flights`, but not yet in `begun`.
      const isSecondTap = ({ target }: Flight) => !begun.includes(target) || sameCard(target, next);
      if (flights.current.some(isSecondTap)) return false;
      flights.current = [...flights.current, { target: next }];
      setBegun((before) => [...before, next]);
      return true;
    },
    retry() {
      retryOutbox(failed && answers(failed)).catch(() => {
        // Nothing to do: `phase` still says that the answer was refused.
      });
    },
    forget: (target) => end([target]),
  };
}

/**
 * Returns a function that gives an answer as the server stores it: a photo or recording has another address there. It
 * gives undefined until the addresses have been looked up.
 */
function useCanonicalAnswers(targets: readonly SubmissionTarget[], confirmed: PairState | undefined) {
  const { resolveActivityAnswer } = useApp();
  const [receipt, setReceipt] = useState<{ confirmed: PairState; answers: Map<SubmissionTarget, string> }>();

  useEffect(() => {
    if (!targets.length || !confirmed) return;
    let wanted = true;
    const resolve = async (target: SubmissionTarget) =>
      [target, await resolveActivityAnswer(target.answer).catch(() => target.answer)] as const;
    void Promise.all(targets.map(resolve)).then(
      (answers) => wanted && setReceipt({ confirmed, answers: new Map(answers) }),
    );
    return () => {
      wanted = false;
    };
  }, [targets, confirmed, resolveActivityAnswer]);

  return (target: SubmissionTarget) =>
    receipt && receipt.confirmed === confirmed ? receipt.answers.get(target) : undefined;
}
