import { useContext, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ActivityOption } from '@/features/activities/answers/ActivityOption';
import { ActivityOptionsPanel } from '@/features/activities/answers/ActivityOptionsPanel';
import { ActivityTextResponse } from '@/features/activities/answers/ActivityTextResponse';
import type { DeckCommands } from '@/features/activities/deck/ActivityDeck';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { OpenDialogueMessage } from '@/host/tabs/openDialogueMessage';
import { keyboard } from '@/platform/input/keyboard';
import { calmPractice, type PracticeStep } from '@/store/rewards/calmPractice';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { Button } from '@/ui/kit/Button';
import { GuidedPracticeAudio } from './GuidedPracticeAudio';
import {
  feelingsInWords,
  practiceCanAdvance,
  practiceFeelings,
  practiceResults,
  practiceSensations,
} from './practiceRules';

const { steps } = calmPractice;

const cardOf = ({ title, description }: PracticeStep) => ({
  title,
  description: description || undefined,
  category: 'scenarios',
  kindLabel: 'Практика',
});

const toggled = (chosen: readonly string[], item: string) =>
  chosen.includes(item) ? chosen.filter((each) => each !== item) : [...chosen, item];

/** A few narrated minutes alone after a quarrel. What is chosen or typed here is neither kept nor sent. */
export function GuidedPracticeScreen({ onClose }: { onClose: () => void }) {
  const { dispatch, toast } = useApp();
  const openDialogue = useContext(OpenDialogueMessage);
  const [index, setIndex] = useState(0);
  const [autoPlay, setAutoPlay] = useState(false);
  const [sensations, setSensations] = useState<string[]>([]);
  const [feeling, setFeeling] = useState({ chosen: [] as string[], text: '' });
  const [confirmedFeeling, setConfirmedFeeling] = useState('');
  const [result, setResult] = useState<string>();
  const completed = useRef(false);
  const deck = useRef<DeckCommands>(null);

  const step = steps[index] as PracticeStep;
  const [before, after] = [steps[index - 1], steps[index + 1]];
  const canNext = after !== undefined && practiceCanAdvance(step, feeling.text, confirmedFeeling);
  const move = (by: number) => {
    keyboard.dismiss();
    setIndex(Math.min(steps.length - 1, Math.max(0, index + by)));
  };
  const navigation: CardNavigation = {
    previous: () => move(-1),
    next: () => canNext && move(1),
    canPrevious: index > 0,
    canNext,
    stackPosition: index,
    previousCount: index,
    nextCount: steps.length - index - 1,
    showHint: false,
    progress: `${index + 1} / ${steps.length}`,
    series: {
      title: 'Этапы практики',
      index,
      count: steps.length,
      completed: steps.map((_, at) => at <= index),
    },
    previousPreview: before && cardOf(before),
    nextPreview: after && cardOf(after),
  };

  const chooseFeeling = (label: string) => {
    const chosen = toggled(feeling.chosen, label);
    setFeeling({ chosen, text: feelingsInWords(chosen) });
  };
  const confirmFeeling = (text: string) => {
    setFeeling({ ...feeling, text: text.trim() });
    setConfirmedFeeling(text.trim());
    move(1);
  };
  const finish = (then?: () => void) => {
    if (completed.current) return;
    completed.current = true;
    dispatch({ type: 'PRACTICE_COMPLETE', id: calmPractice.id });
    toast('Практика пройдена');
    onClose();
    then?.();
  };

  const onward = <Button key={step.id} title="Дальше" onPress={() => deck.current?.go(1)} />;
  const responses = {
    none: onward,
    sensations: (
      <ActivityOptionsPanel key={step.id} compactProgress footer={onward}>
        <Options
          labels={practiceSensations}
          chosen={sensations}
          onPress={(label) => setSensations(toggled(sensations, label))}
        />
      </ActivityOptionsPanel>
    ),
    feeling: (
      <ActivityOptionsPanel
        key={step.id}
        compactProgress
        footer={
          <ActivityTextResponse
            label="Назови чувство"
            placeholder="Своё чувство…"
            submitLabel="Подтвердить чувство и продолжить"
            value={feeling.text}
            onChange={(text) => setFeeling({ chosen: [], text })}
            onSubmit={confirmFeeling}
          />
        }
      >
        <Options labels={practiceFeelings} chosen={feeling.chosen} onPress={chooseFeeling} />
      </ActivityOptionsPanel>
    ),
    result: (
      <ActivityOptionsPanel
        key={step.id}
        compactProgress
        role="radiogroup"
        label="Изменение состояния"
        footer={
          <View style={styles.endings}>
            <Button title="Закончить" disabled={!result} onPress={() => finish()} />
            {openDialogue && (
              <Button
                compact
                title="Перейти в диалог"
                variant="ghost"
                disabled={!result}
                onPress={() => finish(openDialogue)}
              />
            )}
          </View>
        }
      >
        <Options single labels={practiceResults} chosen={[result]} onPress={setResult} />
      </ActivityOptionsPanel>
    ),
  };

  return (
    <ActivitySheet
      independent
      headerTitle={calmPractice.title}
      materialTitle={calmPractice.title}
      navigation={navigation}
      onClose={onClose}
    >
      <View role="group" aria-label={`Практика, этап ${index + 1}`}>
        <ActivityPromptCard
          {...cardOf(step)}
          hideCategory
          compactProgress
          showFooter={false}
          progress={navigation.progress}
          deckCommands={deck}
          cardFooter={
            <GuidedPracticeAudio
              key={step.id}
              stepId={step.id}
              autoPlay={autoPlay}
              onStarted={() => setAutoPlay(true)}
            />
          }
        />
        <ActivityActions fullWidth>{responses[step.response]}</ActivityActions>
      </View>
    </ActivitySheet>
  );
}

type OptionsProps = {
  labels: readonly string[];
  chosen: readonly (string | undefined)[];
  single?: boolean;
  onPress: (label: string) => void;
};

function Options({ labels, chosen, single, onPress }: OptionsProps) {
  return labels.map((label) => (
    <ActivityOption
      key={label}
      role={single ? 'radio' : 'checkbox'}
      label={label}
      selected={chosen.includes(label)}
      onPress={() => onPress(label)}
    />
  ));
}

const styles = StyleSheet.create({
  endings: { gap: 2 },
});
