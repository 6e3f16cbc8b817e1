/*
 * Renders one suggestion of the AI selection as a card that can be pressed: a line with direction,
 * age mark and kind, then the title and the prompt, which both pass through the gender wording.
 */
import { StyleSheet } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import type { RecommendationTag } from '@/domain/catalogue/types';
import type { AiCard } from '@/domain/records/ai';
import { Icon } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { AI_ACCENT } from './AiSelectionMark';

/**
 * Typed as a full `Record`, so a new tag does not compile until it has a label here.
 */
const directionLabels: Record<RecommendationTag, string> = {
  support: 'Поддержка',
  warmth: 'Нежность',
  talk: 'Поговорить',
  play: 'Подурачимся',
  novelty: 'Впечатления',
  flirt: 'Флирт',
};

export function AiBatchCard({
  card,
  answered,
  onOpen,
}: {
  card: AiCard;
  /**
   * Changes the icon and the test id only; an answered card can still be opened.
   */
  answered: boolean;
  onOpen: () => void;
}) {
  const worded = useGenderText();
  // Anything but a question is called an activity. A flirting question for adults reads «Флирт ·
  // 18+ · Вопрос».
  const kind = card.kind === 'question' ? 'Вопрос' : 'Активность';
  return (
    <Card onPress={onOpen} style={styles.card}>
      <Row testID={answered ? 'ai-card-answered' : 'ai-card'} style={styles.top}>
        <Txt size={12} color={AI_ACCENT} style={styles.line}>
          {`${directionLabels[card.direction]}${card.adult ? ' · 18+' : ''} · ${kind}`}
        </Txt>
        <Icon
          name={answered ? 'check-circle' : 'sparkles'}
          size={18}
          color={answered ? C.success : C.muted}
        />
      </Row>
      <Txt size={21} weight="serif">
        {worded(card.title)}
      </Txt>
      <Txt color={C.muted}>{worded(card.prompt)}</Txt>
    </Card>
  );
}

const styles = StyleSheet.create({ card: { gap: 6, padding: 18 }, top: { gap: 10 }, line: { flex: 1 } });
