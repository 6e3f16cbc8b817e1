/*
 * Asks for the reader's mood in a suggestion card that is keyed by the day. The choice itself is
 * left to `onChoose`.
 */
import type { DayStamp } from '@/domain/base/common';
import { moodPromptKey } from '@/domain/dialogue/dialogueEvents';
import { useNow } from '@/platform/running/useNow';
import { currentMood } from '@/store/moods/currentMood';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { SuggestionCard } from './SuggestionCard';

export function DailyMoodCard({ day, onChoose }: { day: DayStamp; onChoose: () => void }) {
  const { state } = useApp();
  // Looked up for the present moment and not for `day`. It changes only the button's title, so a
  // mood that is already chosen can still be changed.
  const chosen = currentMood(state, state.activePerson, useNow());
  return (
    <SuggestionCard
      suggestionKey={moodPromptKey(day)}
      icon="sun"
      title="Как твоё настроение сегодня?"
      dismissLabel="Скрыть запрос настроя"
    >
      <Button
        variant="secondary"
        compact
        title={chosen ? 'Изменить настроение' : 'Выбрать настроение'}
        onPress={onChoose}
      />
    </SuggestionCard>
  );
}
