/*
 * Draws the invitation from the surprise in the shared state, so a later change of its time or
 * preparation shows in the old message too. If the surprise is no longer there, the message's own
 * text has to do.
 */
import { StyleSheet } from 'react-native';
import { MessageText } from '@/features/dialogue/bubbles/MessageText';
import { CHAT_TEXT_SIZE, dialogueColors, eventCardSurface } from '@/features/dialogue/bubbles/messageLook';
import {
  dateSurpriseByOwnClock,
  dateSurpriseKey,
  dateSurpriseTitle,
  dateSurpriseWhen,
} from '@/store/dates/dateSurprises';
import { useApp } from '@/store/storeContext';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { type EventCardProps, SummaryTitle } from './DialogueSummaryCard';

/** The invitation to a secret date: when it is, and what to prepare. */
export function DateSurpriseCard({ message, onOpen, onMenu }: EventCardProps) {
  const { state } = useApp();
  // The message points to the surprise by a derived key and not by the bare id. Without a match,
  // the second line of the message's text is shown as the time.
  const surprise = state.dateSurprises.find(({ id }) => dateSurpriseKey(id) === message.targetId);
  // Empty if there is no surprise or nothing to prepare. The space of 12 below the time is then
  // dropped.
  const preparation = surprise?.preparation ?? '';
  return (
    <Card style={eventCardSurface} onPress={onOpen} onLongPress={onMenu} deferLongPress>
      <SummaryTitle title={dateSurpriseTitle} chevron />
      <Txt
        size={CHAT_TEXT_SIZE}
        color={dialogueColors.systemSecondary}
        style={[styles.when, preparation !== '' && styles.abovePreparation]}
      >
        {surprise
          ? [dateSurpriseWhen(surprise), dateSurpriseByOwnClock(surprise)].filter(Boolean).join('\n')
          : message.text.split('\n')[1]}
      </Txt>
      <MessageText text={preparation} message={message} />
    </Card>
  );
}

const styles = StyleSheet.create({ when: { marginTop: 10 }, abovePreparation: { marginBottom: 12 } });
