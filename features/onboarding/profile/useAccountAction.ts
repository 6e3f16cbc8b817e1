import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { hasUnsentChanges } from '@/cloud/outbox/outboxItems';
import { randomUuid } from '@/platform/running/randomUuid';
import type { AccountAction, AccountActionPlan } from '@/store/functionContract';
import { useSync } from '@/ui/sync/syncContext';
import { accountActionWord, confirmsAccountAction } from './accountActionTexts';

export type AccountActionWays = {
  /** Whether leaving is offered until the server has said. */
  canLeave: boolean;
  preview: () => Promise<AccountActionPlan>;
  execute: (action: AccountAction, word: string, plan: AccountActionPlan, requestId: string) => Promise<void>;
  onDone: () => void;
};

type Progress = {
  stage: 'menu' | 'consequences' | 'word';
  action: AccountAction;
  plan?: AccountActionPlan;
  /** One for each plan: a second press after a lost answer is not carried out twice. */
  requestId: string;
  typed: string;
  busy: boolean;
  error: string;
};

const start: Progress = { stage: 'menu', action: 'leave', requestId: '', typed: '', busy: false, error: '' };

/** The way out of a pair or an account: the choice, what would follow from it, and the word that confirms it. */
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

  /** @param work never fails: it answers what has changed */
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
          // The partner has left as well, and was quicker.
          if (chosen === 'leave' && answer.canLeave === false && mounted.current) onDone();
          return { plan: answer };
        },
        () => ({ error: 'Не удалось проверить данные аккаунта. Повтори попытку.' }),
      ),
    );

  const confirmed = confirmsAccountAction(action, typed);
  function submit() {
    if (running.current || !plan || !confirmed) return;
    // The phase "sending" doesn't count: it also stands for a mere read, which every change of the partner's triggers.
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
