import { useEffect, useState } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { telegramRequest } from '@/features/onboarding/signIn/deviceTelegram';
import { type TelegramStatus, watchTelegramStatus } from '@/features/onboarding/signIn/telegramClient';
import { watchLifecycle } from '@/platform/lifecycle';

type Known = { owner: string; pair: string; value: TelegramStatus };

/** The last that the server said of this user's Telegram. While active, it is asked whenever that may have changed. */
export function useTelegramStatus(active: boolean): TelegramStatus | undefined {
  const { session, snapshot } = useAccount();
  const owner = session?.user.id;
  const pair = snapshot?.pair?.id;
  const [known, setKnown] = useState<Known>();

  useEffect(() => {
    if (active && owner && pair)
      return followStatus(owner, (value) => setKnown(value && { owner, pair, value }));
  }, [active, owner, pair]);

  return known && known.owner === owner && known.pair === pair ? known.value : undefined;
}

function followStatus(owner: string, tell: (status: TelegramStatus | undefined) => void): () => void {
  const ending = new AbortController();
  let newest = 0;
  async function ask() {
    const request = ++newest;
    const status = await telegramRequest('status', {}, owner, ending.signal).catch(() => undefined);
    if (request === newest && !ending.signal.aborted) tell(status);
  }

  void ask();
  const stops = [watchTelegramStatus(ask), watchLifecycle((state) => state === 'active' && ask())];
  return () => {
    ending.abort();
    for (const stop of stops) stop();
  };
}
