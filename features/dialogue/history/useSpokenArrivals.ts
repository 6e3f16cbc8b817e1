import { useEffect } from 'react';
import { memberName } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { useMessageWording } from '@/features/dialogue/bubbles/useMessageWording';
import { announce } from '@/platform/announce';
import { messagePreview } from '@/store/dialogue/messageTexts';

type Names = Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>;

/** Who listens to the screen hears what the partner has written, without looking for it. */
export function useSpokenArrivals(
  { activePerson, selfName, partnerName }: Names,
  shown: readonly ChatMessage[],
  arrivedIds: ReadonlySet<string>,
): void {
  const wordingOf = useMessageWording();
  const names = { activePerson, selfName, partnerName };
  const texts = shown
    .filter(({ id, from }) => from !== activePerson && arrivedIds.has(id))
    .map((message) => {
      const author = message.from === 'system' ? '' : `${memberName(names, message.from)}: `;
      return author + wordingOf(message, messagePreview(message));
    })
    .join('\n');
  // Until something else arrives, a message that is edited or gone is no news.
  useEffect(() => {
    if (texts) announce(texts);
  }, [texts]);
}
