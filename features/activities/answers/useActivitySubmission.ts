import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { PairState } from '@/domain/records/pairState';
import {
  activitySubmissionAccepted,
  activitySubmissionPhase,
  type SubmissionPhase,
  type SubmissionTarget,
} from '@/host/state/submissionPhase';
import { successHaptic } from '@/platform/haptic';
import { useLatest } from '@/platform/useLatest';
import { useApp } from '@/store/storeContext';
import { NoticeContext } from '@/ui/notices/noticeContext';
import { SyncContext } from '@/ui/sync/syncContext';

export const savingMessage = 'Сохраняем ответ…';
const failedMessage = 'Не удалось отправить ответ. Можно повторить.';

type Options = {
  /** The screen is the one that the person sees. */
  active: boolean;
  /** Once the server has the answer. */
  onSaved: (target: SubmissionTarget) => void;
  /**
   * Once this device shows the answer. A screen that gives it may have moved on by the time the server replies: so
   * its answer is followed while it is inactive too, and a failure is told in a notice.
   */
  onAccepted?: (target: SubmissionTarget) => void;
  /** Told in place of `savedMessage`, and sooner. */
  acceptedMessage?: string;
  savedMessage?: string;
  /** The deck can't move now, so `onAccepted` waits. */
  locked?: boolean;
};

export type ActivitySubmission = {
  pending: SubmissionTarget | undefined;
  phase: SubmissionPhase | undefined;
  /** Dispatch the answer only if this agrees: it refuses while another one is on its way. */
  begin: (target: SubmissionTarget) => boolean;
  retry: () => void;
};

/** What has happened to the answer on its way already, and must not happen twice. */
type Flight = { told?: string; accepted?: boolean; failed?: boolean };

/** Follows one answer from the tap until the server has it. It only watches: the screen dispatches. */
export function useActivitySubmission(options: Options): ActivitySubmission {
  const { active, locked = false, savedMessage = 'Ответ сохранён' } = options;
  const { state, confirmedState, toast } = useApp();
  const sync = useContext(SyncContext);
  const notices = useContext(NoticeContext)?.queue;
  const [begun, setBegun] = useState<{ target: SubmissionTarget; seenQueued: boolean }>();
  // Outside the renders, or two taps within one frame would both get through.
  const flight = useRef<Flight | null>(null);

  const followsAway = options.onAccepted !== undefined;
  const follows = (active || followsAway) && begun?.target.person === state.activePerson;
  const target = follows ? begun?.target : undefined;

  const queued = sync.items.flatMap(({ action }) =>
    action.type === 'SCENARIO_ANSWER' && action.id === target?.sessionId ? [action] : [],
  );
  const isQueued = queued.some(({ cardId, person }) => cardId === target?.cardId && person === target.person);
  if (target && isQueued && !begun?.seenQueued) setBegun({ target, seenQueued: true });

  const canonical = useCanonicalAnswer(target);
  const rulePhase =
    target &&
    activitySubmissionPhase(
      { ...target, answer: canonical ?? target.answer },
      confirmedState,
      sync.items,
      sync.status,
      false,
      begun?.seenQueued,
    );
  // An uploaded photo comes back under another address, and looks like somebody else's answer until that is known.
  const phase = target && canonical === undefined && queued.length === 0 ? 'saving' : rulePhase;
  const isSaved = rulePhase === 'saved';
  const isShown = target !== undefined && (isSaved || activitySubmissionAccepted(target, state));

  const tell = (marks: Flight, message: string) => {
    marks.told = message;
    toast(message);
    successHaptic();
  };
  // The server is usually quicker than a notice, which must not go on saying that it is waited for.
  const correct = (marks: Flight, message: string) => {
    if (marks.told === savingMessage) notices?.reword(savingMessage, message);
  };
  const accept = useLatest((accepted: SubmissionTarget) => {
    const marks = flight.current;
    if (!marks || marks.accepted) return;
    marks.accepted = true;
    if (options.acceptedMessage) tell(marks, options.acceptedMessage);
    options.onAccepted?.(accepted);
  });
  const fail = useLatest(() => {
    const marks = flight.current;
    if (!marks || marks.failed) return;
    marks.failed = true;
    correct(marks, failedMessage);
    if (followsAway) toast(failedMessage);
  });
  const end = useLatest(() => {
    flight.current = null;
    setBegun(undefined);
  });
  const save = useLatest((saved: SubmissionTarget) => {
    const marks = flight.current;
    if (!marks) return;
    if (marks.told) correct(marks, savedMessage);
    else tell(marks, savedMessage);
    end();
    options.onSaved(saved);
  });

  // Before the frame is drawn, so that a deck which moves on doesn't show the answered card first.
  useLayoutEffect(() => {
    if (target && isShown && active && !locked && followsAway) accept(target);
  }, [target, isShown, active, locked, followsAway, accept]);
  useEffect(() => {
    if (target && phase === 'error') fail();
  }, [target, phase, fail]);
  useEffect(() => {
    if (target && isSaved) save(target);
  }, [target, isSaved, save]);
  useEffect(() => {
    if (begun && !follows) end();
  }, [begun, follows, end]);

  return {
    pending: target,
    phase,
    begin(next) {
      if (flight.current) return false;
      flight.current = {};
      setBegun({ target: next, seenQueued: false });
      return true;
    },
    retry() {
      sync.retry().catch(() => {
        // The phase goes on saying that it has failed.
      });
    },
  };
}

/** The answer as the server stores it. Nothing until that is known for what the server has confirmed by now. */
function useCanonicalAnswer(target: SubmissionTarget | undefined): string | undefined {
  const { confirmedState, resolveActivityAnswer } = useApp();
  const [receipt, setReceipt] = useState<{
    target: SubmissionTarget;
    confirmed: PairState;
    answer: string;
  }>();

  useEffect(() => {
    if (!target) return;
    let wanted = true;
    void resolveActivityAnswer(target.answer)
      .catch(() => target.answer)
      .then((answer) => wanted && setReceipt({ target, confirmed: confirmedState, answer }));
    return () => {
      wanted = false;
    };
  }, [target, confirmedState, resolveActivityAnswer]);

  return receipt?.target === target && receipt?.confirmed === confirmedState ? receipt.answer : undefined;
}
