import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useAccount } from '@/cloud/account/useAccount';
import { useGenderText } from '@/cloud/account/useGenderText';
import { cloudCall } from '@/cloud/deviceCloud';
import { formatLocal } from '@/domain/base/localTime';
import { cutText } from '@/domain/language/cutText';
import type { AiExplanation } from '@/store/functionContract';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';
import { AI_ACCENT } from './AiSelectionMark';
import { aiSourceLabels, currentAiExplanation } from './aiExplanation';
import { explanationError } from './aiFailures';
import { Remark } from './Remark';

/** Shows what each card of a batch was made from. `currentAiExplanation` leaves out what may no longer be shown. */
export function AiSelectionExplanation({ createdAt, onClose }: { createdAt: number; onClose: () => void }) {
  const { session, snapshot } = useAccount();
  const [attempt, setAttempt] = useState(0);
  const userId = session?.user.id;
  const pairId = snapshot?.pair?.id;
  return (
    <Sheet visible full title="Разбор подборки" onClose={onClose} contentStyle={styles.page}>
      <Remark text="Источники, на которые сослалась модель при создании вопросов. По ним можно проверить логику подбора." />
      <Loaded
        key={[userId, pairId, createdAt, attempt].join(':')}
        userId={pairId && userId}
        createdAt={createdAt}
        onRetry={() => setAttempt(attempt + 1)}
      />
    </Sheet>
  );
}

type LoadedProps = { userId?: string; createdAt: number; onRetry: () => void };

/** Sends one request and shows its outcome. A further request needs a new `Loaded`. */
function Loaded({ userId, createdAt, onRetry }: LoadedProps) {
  const { state } = useApp();
  const [{ reply, error }, setOutcome] = useState<{ reply?: AiExplanation; error?: string }>({});
  useEffect(() => {
    if (!userId) return;
    cloudCall('ai_explain', { createdAt }, userId).then(
      (answered) => setOutcome({ reply: answered }),
      (failure) => setOutcome({ error: explanationError(failure) }),
    );
  }, [userId, createdAt]);

  if (error) {
    return (
      <>
        <Remark alert text={error} />
        <Button variant="secondary" title="Попробовать ещё раз" onPress={onRetry} />
      </>
    );
  }
  if (userId && !reply) return <ActivityIndicator aria-label="Загружаем разбор" color={AI_ACCENT} />;

  const kept = reply && currentAiExplanation(state, reply);
  if (!kept?.cards.length) {
    return (
      <Remark text="Источники этой подборки изменились или больше недоступны. Здесь показываются только разрешённые данные." />
    );
  }
  const made = formatLocal(kept.createdAt, {
    day: 'numeric',
    month: 'long',
    hour: '2-digit',
    minute: '2-digit',
  });
  return (
    <>
      <Txt size={12} color={C.muted}>{`${made} · Правила: версия ${kept.ruleVersion}`}</Txt>
      {kept.cards.map((card, index) => (
        <ExplainedCard key={card.id} card={card} number={index + 1} />
      ))}
    </>
  );
}

const LONGEST_SOURCE = 360;

const shortened = (text: string) =>
  text.length > LONGEST_SOURCE ? `${cutText(text, LONGEST_SOURCE).trimEnd()}…` : text;

function ExplainedCard({ card, number }: { card: AiExplanation['cards'][number]; number: number }) {
  const worded = useGenderText();
  return (
    <Card style={styles.card}>
      <Txt size={18} weight="serif">{`${number}. ${worded(card.prompt)}`}</Txt>
      {card.generic && (
        <Remark text="Общий вопрос выбранного направления. Личная история не использовалась." />
      )}
      {card.sources.map(({ id, kind, text }) => (
        <View key={id} style={styles.source}>
          <Txt size={12} color={C.muted}>
            {aiSourceLabels[kind]}
          </Txt>
          <Txt>{shortened(text)}</Txt>
        </View>
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({
  page: { gap: 12 },
  card: { gap: 12, padding: 18 },
  source: { paddingLeft: 12, borderLeftWidth: 2, borderLeftColor: C.line },
});
