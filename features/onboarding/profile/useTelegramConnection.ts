import { useEffect, useRef, useState } from 'react';
import { accountError } from '@/cloud/account/accountErrors';
import { telegramRequest } from '@/features/onboarding/signIn/deviceTelegram';
import { telegramEnabled } from '@/features/onboarding/signIn/telegramBot';
import { type TelegramStatus, watchTelegramStatus } from '@/features/onboarding/signIn/telegramClient';
import { useLatest } from '@/platform/running/useLatest';

export type TelegramConnection = {
  /** The last status that the server has told. A read that fails doesn't change it. */
  status: TelegramStatus | null;
  error: string;
  /** Asks the server for the status. Unless forced, it waits for a request that is on its way already. Never fails. */
  load: (force?: boolean) => Promise<void>;
};

type Known = Omit<TelegramConnection, 'load'> & { owner?: string };

const unknown: Known = { status: null, error: '' };

/** Whether Telegram is linked to this user's account. */
export function useTelegramConnection(owner: string | undefined): TelegramConnection {
  const [known, setKnown] = useState(unknown);
  /** The newest request for the status. The answers of earlier ones are ignored. */
  const reading = useRef<Promise<void>>(undefined);

  const load = useLatest((force?: boolean): Promise<void> => {
    if (!owner || !telegramEnabled) return Promise.resolve();
    if (reading.current && !force) return reading.current;
    const read: Promise<void> = telegramRequest('status', {}, owner)
      .then(
        (status) => ({ status, error: '' }),
        (failure) => ({ error: accountError(failure) }),
      )
      .then((answer) => {
        if (reading.current !== read) return;
        reading.current = undefined;
        setKnown((before) => ({ ...(before.owner === owner ? before : unknown), ...answer, owner }));
      });
    reading.current = read;
    return read;
  });

  useEffect(() => {
    if (!owner) return;
    void load();
    const stopWatching = watchTelegramStatus(() => load(true));
    return () => {
      reading.current = undefined;
      stopWatching();
    };
  }, [owner, load]);

  const { status, error } = known.owner === owner ? known : unknown;
  return { status, error, load };
}
