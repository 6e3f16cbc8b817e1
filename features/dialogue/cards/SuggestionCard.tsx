/*
 * Frames a suggestion with an icon, a title and a cross, and puts the caller's own controls below.
 * The key links the two ends: DismissSuggestion dispatches it, and on the next render the check
 * against the state finds it and the card disappears.
 */
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { isSuggestionDismissed } from '@/domain/dialogue/dialogueEvents';
import {
  CHAT_CONTENT_GAP,
  CHAT_TEXT_SIZE,
  dialogueColors,
  eventCardSurface,
} from '@/features/dialogue/bubbles/messageLook';
import { useApp } from '@/store/storeContext';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { DismissSuggestion } from './DismissSuggestion';

type Props = {
  /**
   * Must be the same for one suggestion on every render and differ between suggestions, or a
   * dismissal would be forgotten or would hide others too.
   */
  suggestionKey: string;
  icon: IconName;
  title: string;
  dismissLabel: string;
  children: ReactNode;
};

/** A card with controls of its own, which is there until the reader dismisses it. */
export function SuggestionCard({ suggestionKey, icon, title, dismissLabel, children }: Props) {
  const { state } = useApp();
  if (isSuggestionDismissed(state, suggestionKey)) return null;
  // The card has no press handler of its own, because its children may hold buttons.
  return (
    <Card style={styles.card}>
      <Row style={styles.head}>
        <Icon name={icon} size={16} color={dialogueColors.systemSecondary} />
        <Txt size={CHAT_TEXT_SIZE} weight="semi" style={styles.title}>
          {title}
        </Txt>
        <DismissSuggestion suggestionKey={suggestionKey} label={dismissLabel} />
      </Row>
      {children}
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { ...eventCardSurface, gap: CHAT_CONTENT_GAP },
  head: { gap: 7 },
  title: { flex: 1 },
});
