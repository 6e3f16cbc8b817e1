import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { hasUnsentChanges } from '@/cloud/outbox/outboxItems';
import { randomUuid } from '@/platform/running/randomUuid';
import type { AccountAction, AccountActionPlan } from '@/store/functionContract';
import { useSync } from '@/ui/sync/syncContext';
import { accountActionWord, confirmsAccountAction } from './accountActionTexts';

export type AccountActionWays = {
  /** Whether the button for leaving the pair shows, until the server has said whether the person can leave. */
  canLeave: boolean;
  preview: () => Promise<AccountActionPlan>;
  execute: (action: AccountAction, word: string, plan: AccountActionPlan, requestId: string) => Promise<void>;
  onDone: () => void;
};

type Progress = {
  stage: 'menu' | 'consequences' | 'word';
  action: AccountAction;
  plan?: AccountActionPlan;
  /** Each plan has its own. If the server's reply gets lost and the person presses again, the server acts only once. */
  requestId: string;
  typed: string;
  busy: boolean;
  error: string;
};

const start: Progress = { stage: 'menu', action: 'leave', requestId: '', typed: '', busy: false, error: '' };

/** The steps of leaving a pair or deleting an account: the choice, its consequences, and a word to confirm it. */
export function useAccountAction({ canLeave, preview, execute, onDone }: AccountActionWays) {
  const { items, status, retry } = useSync();
  const [progress, setProgress] = useState(start);
  const [leaveOffered, setLeaveOffered] = useState(canLeave);
  const running = useRef(false);
  const mounted = useRef(true);
  const { action, plan, requestId, typed } = progress;
  const change = (changed: Partial<Progress>) => setProgress((before) => ({ ...before, ...changed }));

  const askServer = useEffectEvent(() =>
    preview().then((answer) => setLeaveOffered(answer.canLeave ?? canLeave)),
  );
  useEffect(() => {
    mounted.current = true;
    askServer().catch(() => {});
    return () => {
      mounted.current = false;
    };
  }, []);

  /** @param work must never reject. It answers what to change in `progress`: after a failure, the `error` to show */
  async function run(before: Partial<Progress>, work: () => Promise<Partial<Progress>>) {
    if (running.current) return;
    running.current = true;
    change({ ...before, busy: true, error: '' });
    const after = await work();
    running.current = false;
    change({ ...after, busy: false });
  }

  const choose = (chosen: AccountAction) =>
    run({ stage: 'consequences', action: chosen, plan: undefined, requestId: randomUuid() }, () =>
      preview().then(
        (answer) => {
          // The partner has left the pair in the meantime, so that the person has nobody to leave any more.
          if (chosen === 'leave' && answer.canLeave === false && mounted.current) onDone();
          return { plan: answer };
        },
        () => ({ error: 'Не удалось проверить данные аккаунта. Повтори попытку.' }),
      ),
    );

  const confirmed = confirmsAccountAction(action, typed);
  function submit() {
    if (running.current || !plan || !confirmed) return;
    // The phase "sending" isn't checked: the phone is also in it while it only reads what the partner has changed.
    if (hasUnsentChanges(items) || status.phase === 'offline') {
      change({ error: 'Дождись отправки изменений. Если нет связи, повтори после подключения.' });
      retry().catch(() => {});
      return;
    }
    void run({}, () =>
      execute(action, accountActionWord(action), plan, requestId).then(() => {
        if (mounted.current) onDone();
        return {};
      }, afterFailure),
    );
  }

  return {
    ...progress,
    leaveOffered,
    confirmed,
    choose,
    agree: () => change({ stage: 'word', typed: '', error: '' }),
    type: (text: string) => change({ typed: text }),
    submit,
  };
}

export type AccountActionFlow = ReturnType<typeof useAccountAction>;

function afterFailure(failure: unknown): Partial<Progress> {
  if (failure instanceof Error && failure.message.includes('ACCOUNT_PLAN_CHANGED')) {
    const error = 'Данные пары изменились. Проверь последствия ещё раз.';
    return { stage: 'consequences', plan: undefined, typed: '', error };
  }
  return { error: 'Не удалось завершить действие. Повтори попытку.' };
}
