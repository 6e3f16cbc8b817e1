/*
 * Draws the plain event card: a head row with the title and optional icons at its two ends, and
 * below it a smaller line that goes through MessageText together with the message. The head is
 * exported as SummaryTitle, so that it can be used without the rest of the card. Texts and
 * handlers come in as props, and nothing here reads the store.
 */
import { StyleSheet, View } from 'react-native';
import type { ChatMessage } from '@/domain/records/dialogue';
import { MessageText } from '@/features/dialogue/bubbles/MessageText';
import {
  CHAT_CONTENT_GAP,
  CHAT_TEXT_LINE_HEIGHT,
  CHAT_TEXT_SIZE,
  dialogueColors,
  eventCardSurface,
} from '@/features/dialogue/bubbles/messageLook';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';

export type SummaryContent = { title: string; subtitle: string; chevron?: boolean };

export type EventCardProps = { message: ChatMessage; onOpen: () => void; onMenu: () => void };

type Props = SummaryContent & {
  message: ChatMessage;
  icon?: IconName;
  /** Without it the card leads nowhere, and shows no chevron. */
  onOpen?: () => void;
  onMenu?: () => void;
};

const { systemSecondary } = dialogueColors;

/** The card of most events: the title says what it is about, and the line below how things stand. */
export function DialogueSummaryCard({ message, title, subtitle, chevron, icon, onOpen, onMenu }: Props) {
  // The chevron takes both the flag and a handler. A caller can therefore pass chevron at all
  // times and switch it off just by leaving onOpen undefined.
  return (
    <Card style={eventCardSurface} onPress={onOpen} onLongPress={onMenu} deferLongPress>
      <SummaryTitle title={title} icon={icon} chevron={chevron && onOpen !== undefined} />
      <View style={styles.body}>
        <MessageText text={subtitle} message={message} color={systemSecondary} size={12} lineHeight={18} />
      </View>
    </Card>
  );
}

export function SummaryTitle({ title, icon, chevron }: Pick<Props, 'title' | 'icon' | 'chevron'>) {
  return (
    <View style={styles.head}>
      {icon && <FirstLineIcon name={icon} />}
      <Txt size={CHAT_TEXT_SIZE} weight="semi" style={styles.title}>
        {title}
      </Txt>
      {chevron && <FirstLineIcon name="chevron-right" />}
    </View>
  );
}

/**
 * The box is as high as one line of the title and centres the icon in it. The row aligns its
 * children to the top, so the icon stays beside the first line when a long title wraps.
 */
function FirstLineIcon({ name }: { name: IconName }) {
  return (
    <View style={styles.icon}>
      <Icon name={name} size={16} color={systemSecondary} />
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 7 },
  title: { flex: 1, lineHeight: CHAT_TEXT_LINE_HEIGHT },
  icon: { height: CHAT_TEXT_LINE_HEIGHT, justifyContent: 'center' },
  body: { marginTop: CHAT_CONTENT_GAP },
});
