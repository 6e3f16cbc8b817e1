/*
 * Runs one of the functions of `pushDelivery` for a component and turns its result into `busy`,
 * `done` and a text to show. `enable` gets a getter instead of the account itself, so that it can
 * read the current account after each wait.
 */
import { useRef, useState } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { useLatest } from '@/platform/running/useLatest';
import type { CurrentAccount } from './pushDelivery';
import type { PushProblems } from './pushProblems';

type Attempt = { busy?: boolean; done?: boolean; code?: string };

/**
 * Turns notifications on, one attempt at a time. If somebody else has signed in before an attempt ends, they don't see
 * its outcome.
 */
export function usePushAttempt(enable: (account: CurrentAccount) => Promise<void>, problems: PushProblems) {
  const shown = useAccount();
  const account = useLatest(() => shown);
  const [{ busy = false, done = false, code }, setAttempt] = useState<Attempt>({});
  // A second press can come before `busy` has rendered, so the guard is a ref, which changes at
  // once.
  const running = useRef(false);

  async function start() {
    if (running.current) return;
    running.current = true;
    setAttempt({ busy: true });
    const owner = account().session?.user.id;
    // Both results become plain values, so `start` doesn't reject when `enable` does, and the
    // lines below still release the guard.
    const outcome = await enable(account).then(
      () => ({ done: true }),
      (failure) => ({ code: failure instanceof Error ? failure.message : '' }),
    );
    running.current = false;
    setAttempt(account().session?.user.id === owner ? outcome : {});
  }

  const problem = code === undefined ? '' : (problems[code] ?? problems.other);
  return { busy, done, code, problem, start };
}

export type PushAttempt = ReturnType<typeof usePushAttempt>;
