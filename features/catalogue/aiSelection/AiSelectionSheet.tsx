import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, type ScrollView, StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { comesAgain } from '@/domain/activities/answeredQuestions';
import { aiBrowseQuestion, aiVisibleCards } from '@/domain/ai/aiCards';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { AiCard } from '@/domain/records/ai';
import type { PairState } from '@/domain/records/pairState';
import { SingleQuestionScreen } from '@/features/activities/questions/SingleQuestionScreen';
import { openTile } from '@/features/activities/tiles/tileProps';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { Sheet } from '@/ui/sheet/Sheet';
import { GROWTH } from '@/ui/tokens';
import { AiBatchCard } from './AiBatchCard';
import { AiSelectionExplanation } from './AiSelectionExplanation';
import { AiSelectionIntro } from './AiSelectionIntro';
import { AI_ACCENT, AiSelectionMark } from './AiSelectionMark';
import { aiTexts } from './aiFailures';
import { consentLine } from './aiGate';
import { Remark } from './Remark';
import { useAiSelection } from './useAiSelection';

export const aiSelectionTitle = 'Создано для вас';
const explanationLink = 'На что опирается подборка (для тестирования)';

const EARLIER_SHOWN = 10;

/**
 * The newest cards that the server has made for the pair, a button for new ones, and the earlier cards without an
 * answer. Its `key` has to change with the account, the pair and the person.
 */
export function AiSelectionSheet({ onClose }: { onClose: () => void }) {
  const worded = useGenderText();
  const { state } = useApp();
  const { selection, gate, batchTime, view } = useAiSelection();
  const { status, error, retrying } = view;
  const busy = view.generating || view.awaitedBatch !== undefined || view.awaitingConsent;

  const cards = aiVisibleCards(state).reverse();
  const batch = cards.filter(({ createdAt }) => createdAt === batchTime);
  const answered = answeredCards(state, cards);
  const earlier = unansweredBefore(batch, cards, answered);
  const [earlierShown, setEarlierShown] = useState(EARLIER_SHOWN);

  // Keeps the card itself and not its id: an open card stays open when it leaves the list, since the person may be
  // writing an answer in it.
  const [openCard, setOpenCard] = usePlace<AiCard | undefined>('card made for the pair', undefined);
  const [explainedTime, setExplainedTime] = useState<number>();
  if (explainedTime !== undefined && explainedTime !== batchTime) setExplainedTime(undefined);
  const scroll = useRef<ScrollView>(null);
  useEffect(() => {
    if (batchTime) scroll.current?.scrollTo({ y: 0, animated: false });
  }, [batchTime]);

  const notConfigured = status?.configured === false ? aiTexts.AI_NOT_CONFIGURED : '';
  const pause = gate.paused ? aiTexts.AI_SPACE_REQUESTED : '';

  const intro = (
    <AiSelectionIntro
      onAllow={selection.allowAndCreate}
      actionTitle={gate.partnerEnabled ? 'Разрешить и создать' : 'Включить подборки'}
      disabled={!status?.configured || gate.paused}
      notice={error || pause || notConfigured}
    />
  );
  const list = (
    <>
      {!busy && batch.length === 0 && <Invitation />}
      {batch.map((card) => (
        <AiBatchCard
          key={card.id}
          card={card}
          answered={answered.has(card.id)}
          onOpen={() => setOpenCard(card)}
        />
      ))}
      <Remark alert text={error} />
      <Remark text={!error && notConfigured} />
      <Remark text={pause !== error && pause} />
      <Remark alert text={gate.syncProblem !== error && gate.syncProblem} />
      {gate.syncProblem !== '' && (
        <Button
          variant="secondary"
          title={retrying ? 'Повторяем обновление…' : 'Повторить обновление'}
          disabled={retrying}
          onPress={selection.retrySync}
        />
      )}
      <Button
        title={busy ? 'Готовим подборку…' : 'Получить новую подборку'}
        icon={busy ? undefined : 'sparkles'}
        disabled={
          busy || retrying || !gate.synced || gate.paused || gate.phase !== 'ready' || notConfigured !== ''
        }
        onPress={selection.generate}
      />
      {busy && <ActivityIndicator aria-label="Создаём подборку" color={AI_ACCENT} />}
      {!busy && batch.length > 0 && status?.explanations && (
        <MotionPressable
          role="button"
          aria-label={explanationLink}
          onPress={() => openTile(() => setExplainedTime(batchTime))}
          style={styles.link}
        >
          <Txt size={12} color={AI_ACCENT}>
            {explanationLink}
          </Txt>
        </MotionPressable>
      )}
      {earlier.length > 0 && (
        <>
          <Txt role="heading" size={21} weight="serif" style={styles.earlier}>
            Ещё без ответа
          </Txt>
          {earlier.slice(0, earlierShown).map((card) => (
            <AiBatchCard key={card.id} card={card} answered={false} onOpen={() => setOpenCard(card)} />
          ))}
          {earlier.length > earlierShown && (
            <Button
              variant="ghost"
              title="Показать ещё"
              onPress={() => setEarlierShown(earlierShown + EARLIER_SHOWN)}
            />
          )}
        </>
      )}
    </>
  );

  const overlay = openCard ? (
    <SingleQuestionScreen
      question={aiBrowseQuestion(openCard)}
      adultApproved={openCard.adult && adultActivityAllowed(state)}
      contextTitle={aiSelectionTitle}
      onClose={() => setOpenCard(undefined)}
    />
  ) : (
    explainedTime !== undefined && (
      <AiSelectionExplanation createdAt={explainedTime} onClose={() => setExplainedTime(undefined)} />
    )
  );
  return (
    <Sheet
      visible
      full
      title={aiSelectionTitle}
      scrollRef={scroll}
      overlay={overlay}
      onClose={onClose}
      contentStyle={styles.page}
    >
      {gate.available ? (
        <>
          <Remark alert text={worded(consentLine(gate))} />
          {gate.enabled ? list : intro}
        </>
      ) : (
        <Remark text="Подборка пока недоступна. Попробуй позже." />
      )}
    </Sheet>
  );
}

function Invitation() {
  return (
    <View style={styles.invitation}>
      <AiSelectionMark large />
      <Txt role="heading" size={25} weight="serif" maxFontSizeMultiplier={GROWTH.heading}>
        Новая история начинается с вопроса
      </Txt>
      <Remark text="Kerno учтёт ваш настрой и то, что вы разрешили использовать." />
    </View>
  );
}

/**
 * The ids of the cards that the person has answered. The server may make a new card with the text of an older one. An
 * answer to the older card counts for the new one, too, unless its session had ended before the new card was made.
 */
function answeredCards({ scenarioSessions, activePerson }: PairState, made: readonly AiCard[]): Set<string> {
  const times = new Map<string, number>();
  for (const { cards, answers, endedAt = Number.POSITIVE_INFINITY } of scenarioSessions) {
    for (const card of cards) {
      const { id, prompt } = card;
      if (answers[id]?.[activePerson] === undefined) continue;
      times.set(id, Number.POSITIVE_INFINITY);
      if (comesAgain(card)) times.set(prompt, Math.max(endedAt, times.get(prompt) ?? 0));
    }
  }
  const isAnswered = ({ id, prompt, createdAt }: AiCard) =>
    times.has(id) || Number(times.get(prompt)) >= createdAt;
  return new Set(made.filter(isAnswered).map(({ id }) => id));
}

/** The earlier cards without an answer, each text only once: the server may give the same text again as a new card. */
function unansweredBefore(
  batch: readonly AiCard[],
  cards: readonly AiCard[],
  answered: ReadonlySet<string>,
): AiCard[] {
  const known = new Set(
    [...batch, ...cards.filter(({ id }) => answered.has(id))].map(({ prompt }) => prompt),
  );
  return cards.filter(({ prompt }) => !known.has(prompt) && known.add(prompt));
}

const styles = StyleSheet.create({
  earlier: { marginTop: 16 },
  page: { gap: 12 },
  invitation: { gap: 10, paddingVertical: 12 },
  link: { minHeight: 44, alignSelf: 'center', justifyContent: 'center' },
});
