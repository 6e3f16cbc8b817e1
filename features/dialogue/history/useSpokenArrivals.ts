import { useEffect, useRef } from 'react';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { useMessageWording } from '@/features/dialogue/bubbles/useMessageWording';
import { useLatest } from '@/platform/running/useLatest';
import { announce } from '@/platform/screen/announce';
import { messagePreview } from '@/store/dialogue/messageTexts';
import { groupedReactions } from '@/store/dialogue/reactions';
import { incomingMessage } from '@/store/dialogue/readMarks';

type Names = Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>;

/** Has a screen reader say what the partner has just written, their reactions, and answers that are now revealed. */
export function useSpokenArrivals(
  { activePerson, selfName, partnerName }: Names,
  shown: readonly ChatMessage[],
  arrivedIds: ReadonlySet<string>,
  active: boolean,
): void {
  const wordingOf = useMessageWording();
  const names = { activePerson, selfName, partnerName };
  const spoken = (messages: readonly ChatMessage[]) =>
    messages
      .map((message) => {
        const author = message.from === 'system' ? '' : `${memberName(names, message.from)}: `;
        return author + wordingOf(message, messagePreview(message));
      })
      .join('\n');
  const arrived = spoken(
    shown.filter((message) => arrivedIds.has(message.id) && incomingMessage(message, activePerson)),
  );
  // `arrived` is a text: as long as it stays the same, nothing is read out again.
  useEffect(() => {
    if (arrived) announce(arrived);
  }, [arrived]);

  /** Ids of the messages that still hid their answers when they were last shown (`scenarioReveal`). */
  const closed = useRef<ReadonlySet<string>>(new Set());
  const tell = useLatest((opened: readonly ChatMessage[]) => announce(spoken(opened)));
  useEffect(() => {
    const opened = shown.filter(({ id, scenarioReveal }) => scenarioReveal && closed.current.has(id));
    const waiting = active ? shown.filter((message) => message.scenarioReveal === false) : [];
    closed.current = new Set(waiting.map(({ id }) => id));
    if (opened.length > 0) tell(opened);
  }, [shown, active, tell]);

  /** The reactions to the reader's own messages, by id, as they were last seen. */
  const known = useRef<ReadonlyMap<string, readonly string[]>>(new Map());
  const tellReactions = useLatest((message: ChatMessage, emojis: readonly string[]) => {
    const author = memberName(names, otherPerson(activePerson));
    announce(`${author}: ${emojis.join(' ')} на «${wordingOf(message, messagePreview(message))}»`);
  });
  useEffect(() => {
    const seen = new Map<string, readonly string[]>();
    for (const message of active ? shown : []) {
      if (message.from !== activePerson) continue;
      const emojis = groupedReactions(message).map(({ emoji }) => emoji);
      const before = known.current.get(message.id);
      const added = before ? emojis.filter((emoji) => !before.includes(emoji)) : [];
      if (added.length > 0) tellReactions(message, added);
      seen.set(message.id, emojis);
    }
    known.current = seen;
  }, [shown, active, activePerson, tellReactions]);
}
