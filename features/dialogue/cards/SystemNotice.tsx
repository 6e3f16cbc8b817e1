/*
 * Draws events as a small centred line. SystemNotice gets the words from shortNotice through the
 * catalogue and picks an icon from the message, and NoticeLine does the drawing. NoticeLine is
 * exported and takes its text directly, so it also works without a message.
 */
import { StyleSheet } from 'react-native';
import type { ChatMessage } from '@/domain/records/dialogue';
import { CHAT_MESSAGE_GAP } from '@/features/dialogue/bubbles/messageLook';
import { useCatalogue } from '@/host/state/useCatalogue';
import { type ShortNotice, shortNotice } from '@/store/dialogue/shortNotices';
import { useApp } from '@/store/storeContext';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { MessageHighlightContent } from '@/ui/kit/messageHighlight';
import { messagePressProps } from '@/ui/kit/messagePress';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';

type Props = { message: ChatMessage; onPress: () => void; onMenu: () => void };

/** A message from the application that has no card: a short line in the middle. */
export function SystemNotice({ message, onPress, onMenu }: Props) {
  const { state } = useApp();
  const notice = useCatalogue().read(() => shortNotice(state, message));
  return <NoticeLine {...notice} icon={iconOf(message)} onPress={onPress} onMenu={onMenu} />;
}

/**
 * The kind of event goes before the game: a calendar event that also has a gameId still gets the
 * calendar icon.
 */
function iconOf({ eventKind, gameId }: ChatMessage): IconName {
  if (eventKind === 'note') return 'file-text';
  if (eventKind === 'calendar') return 'calendar';
  return gameId ? 'play-circle' : 'activity';
}

/**
 * Without onPress the line isn't announced as a button, but a long press can still open the menu,
 * which is why onMenu is required.
 */
type LineProps = ShortNotice & { icon?: IconName; onPress?: () => void; onMenu: () => void };

export function NoticeLine({ text, action, icon, onPress, onMenu }: LineProps) {
  // On the screen the action shows only as an arrow, so its words go into the label: 'text ·
  // action'. An empty action gives neither the arrow nor the addition.
  return (
    <Pressable
      role={onPress && 'button'}
      aria-label={action ? `${text} · ${action}` : text}
      onPress={onPress}
      {...messagePressProps(onMenu, true)}
      style={styles.line}
    >
      <MessageHighlightContent surfaceStyle={styles.line}>
        {icon && <Icon name={icon} size={10} color={C.sageDark} />}
        <Txt size={11} color={C.sageDark} style={styles.text}>
          {text}
        </Txt>
        {action ? <Icon name="arrow-up-right" size={12} /> : null}
      </MessageHighlightContent>
    </Pressable>
  );
}

/**
 * The lower margin adds CHAT_MESSAGE_GAP to the 3 points that the upper one has, so the line
 * carries its own distance to the next message.
 */
const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    gap: 5,
    maxWidth: '94%',
    marginTop: 3,
    marginBottom: 3 + CHAT_MESSAGE_GAP,
    paddingVertical: 4,
    paddingHorizontal: 8,
    borderRadius: 13,
  },
  text: { flexShrink: 1, lineHeight: 18, textAlign: 'center' },
});
