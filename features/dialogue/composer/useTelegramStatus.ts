import { useEffect, useState } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { telegramRequest } from '@/features/onboarding/signIn/deviceTelegram';
import { type TelegramStatus, watchTelegramStatus } from '@/features/onboarding/signIn/telegramClient';

type Known = { owner: string; pair: string; value: TelegramStatus };

/**
 * Whether this user's Telegram is linked, by what the server says. The server is asked when the dialogue first opens,
 * and again only when Telegram may have been linked or unlinked on this phone.
 */
export function useTelegramStatus(active: boolean): TelegramStatus | undefined {
  const { session, snapshot } = useAccount();
  const owner = session?.user.id;
  const pair = snapshot?.pair?.id;
  const [known, setKnown] = useState<Known>();
  const [matters, setMatters] = useState(active);
  if (active && !matters) setMatters(true);

  useEffect(() => {
    if (matters && owner && pair)
      return followStatus(owner, (value) => setKnown(value && { owner, pair, value }));
  }, [matters, owner, pair]);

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
  const stop = watchTelegramStatus(ask);
  return () => {
    ending.abort();
    stop();
  };
}
