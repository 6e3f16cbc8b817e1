/*
 * Draws a reminder of a planned event, with a line for the schedule, a line for what is planned
 * and a cross to dismiss it. The event is looked up in the store by the id in the message, and the
 * message itself fills in when there is none. Unlike SuggestionCard, this card doesn't check
 * whether its key has been dismissed.
 */
import { StyleSheet, View } from 'react-native';
import type { ChatMessage } from '@/domain/records/dialogue';
import { MessageText } from '@/features/dialogue/bubbles/MessageText';
import { CHAT_CONTENT_GAP, eventCardSurface } from '@/features/dialogue/bubbles/messageLook';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { DismissSuggestion } from './DismissSuggestion';
import { toldOfPlan } from './eventContents';
import { reminderScheduleLabel } from './reminderScheduleLabel';

type Props = { message: ChatMessage; onOpen: (message: ChatMessage) => void; onMenu: () => void };

/** Reminds the two of something that they have planned in their calendar. */
export function ScheduledCard({ message, onOpen, onMenu }: Props) {
  const { state } = useApp();
  // This may be undefined. The title then comes from the text quoted in the message, and failing
  // that from a fixed phrase; an empty title falls through in the same way. The dismiss key is
  // built from the message id and not from the event, so two reminders of one event are hidden
  // separately.
  const event = state.sharedEvents.find(({ id }) => id === message.scheduledEventId);
  return (
    <View>
      <Card style={eventCardSurface} onPress={() => onOpen(message)} onLongPress={onMenu} deferLongPress>
        <Row style={styles.head}>
          <Icon name="clock" size={14} color={C.orange} />
          <Txt size={11} color={C.sageDark} style={styles.schedule}>
            {reminderScheduleLabel(message, event)}
          </Txt>
        </Row>
        <MessageText
          text={event?.title || toldOfPlan(message).quoted || 'Совместный план'}
          message={message}
        />
      </Card>
      {/* The button to dismiss the card lies over it and not in it: the card is a button, and may hold no other. */}
      <View style={styles.dismiss}>
        <DismissSuggestion
          suggestionKey={`scheduled-suggestion:${message.id}`}
          label="Скрыть напоминание о плане"
        />
      </View>
    </View>
  );
}

/**
 * The padding on the right of the head keeps a long schedule label from running under the dismiss
 * button, which is 28 wide and placed absolutely over that corner.
 */
const styles = StyleSheet.create({
  head: { gap: 6, minHeight: 16, paddingRight: 28, marginBottom: CHAT_CONTENT_GAP },
  schedule: { flexShrink: 1, lineHeight: 16 },
  dismiss: { position: 'absolute', top: 3, right: 5 },
});
