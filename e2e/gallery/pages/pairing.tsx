import { useState } from 'react';
import { accountError } from '@/cloud/account/accountErrors';
import { invitationCode } from '@/domain/pair/invitationCode';
import type { PairChoice, PairPage } from '@/features/onboarding/contract/pageProps';
import type { PairStatus } from '@/features/onboarding/contract/pairTransport';
import { PairConnection } from '@/features/onboarding/pairing/PairConnection';

const asked = new URLSearchParams(location.search);
const askedAge = asked.get('age');
const waiting = { status: 'waiting', code: 'K7M2QX' } as const;

const pause = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

/**
 * Stands in for the server: a code with a "2" in it is refused as used up, and one with a "9" is answered after a
 * minute.
 */
async function answer(code: string) {
  await pause(code.includes('9') ? 60_000 : 600);
  if (code.includes('2')) throw new Error('INVITATION_UNAVAILABLE');
}

/**
 * The pairing screen, by itself or as a step of the onboarding: `/?step&page=invite#pairing`. With `age`, an
 * invitation was made so many days ago.
 */
export default function Pairing() {
  const [pair, setPair] = useState<PairStatus>(
    askedAge ? { ...waiting, createdAt: Date.now() - Number(askedAge) * 86_400_000 } : { status: 'solo' },
  );
  const [left, setLeft] = useState(0);
  const leave = () => setLeft(left + 1);
  return (
    <PairConnection
      key={left}
      name="Соня"
      partnerName="Гриша"
      pair={pair}
      onChange={setPair}
      onContinue={leave}
      onClose={leave}
      progress={asked.has('step') ? '7 / 8' : undefined}
      initialPage={(asked.get('page') as PairPage) ?? undefined}
      initialChoice={(asked.get('choice') as PairChoice) ?? undefined}
      initialCode={asked.get('code') ?? undefined}
      transport={{
        deferred: asked.has('deferred'),
        normalize: invitationCode,
        error: accountError,
        create: async () => {
          await pause(600);
          return { ...waiting, createdAt: Date.now() };
        },
        preview: async (code) => {
          await answer(code);
          return { nickname: 'Гриша' };
        },
        accept: answer,
      }}
    />
  );
}
