/*
 * Shows the task of one day as a card that opens it, with a separate button for dismissing it.
 * Everything is derived from the shared state on each render: whether the card was dismissed, who
 * has done the task, and what it still brings the reader. Pairs with rubies see a ruby amount, the
 * others see the minutes and points. The reward falls to 0 on other days and once the reader is
 * done, even if the partner isn't.
 */
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { assignedTask, type DailyTask } from '@/domain/activities/dailyTasks';
import type { DayStamp } from '@/domain/base/common';
import { formatLocal, noonOfDay } from '@/domain/base/localTime';
import { isSuggestionDismissed, taskSuggestionKey } from '@/domain/dialogue/dialogueEvents';
import type { PairState } from '@/domain/records/pairState';
import { hasRubies, RUBY_QUEST, rubyDay } from '@/domain/rewards/rubies';
import { dialogueSystemSurface } from '@/features/dialogue/bubbles/messageLook';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useNow } from '@/platform/running/useNow';
import { useApp } from '@/store/storeContext';
import { TASK_POINTS } from '@/store/tasks/taskReducer';
import { Icon } from '@/ui/icons/Icon';
import { RUBY_GAIN, RubyIcon } from '@/ui/icons/RubyIcon';
import { ActivityMeta } from '@/ui/kit/ActivityMeta';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { DismissSuggestion } from './DismissSuggestion';

type Props = { day: DayStamp; onOpen: (day: DayStamp) => void; onLongPress?: () => void };

/**
 * Added to the points of a task when it is a game that the reader hasn't completed before.
 */
const NEW_GAME_POINTS = 20;

/** The card with the task of a day. On that day it also shows the reward, until the reader has done the task. */
export function DailyTaskCard({ day, onOpen, onLongPress }: Props) {
  const { state } = useApp();
  const now = useNow();
  const catalogue = useCatalogue();
  const worded = useGenderText();
  const suggestionKey = taskSuggestionKey(day);
  // This return has to stay below the hooks, since React needs them to be called in the same order
  // at each render. Nothing is drawn for a dismissed day, not even the margin.
  if (isSuggestionDismissed(state, suggestionKey)) return null;

  // May be missing for a day. The task is then worked out from the day alone, and nobody counts as
  // done.
  const record = state.dailyTasks[day];
  const task = catalogue.read(() => assignedTask(day, record));
  // Holds the people who have finished. The head shows their number as "1/2" or "2/2", and leaves
  // it out while it is 0.
  const done = record?.completedBy ?? [];
  // `rubyDay` decides which day is today, also for pairs without rubies.
  const today = day === rubyDay(state, now);
  const reward = today && !done.includes(state.activePerson) ? rewardOf(state, task) : 0;
  // Noon is far from both ends of the day, so a shift of an hour can't move the label to a
  // neighbouring date.
  const date = today ? 'сегодня' : formatLocal(noonOfDay(day), { day: 'numeric', month: 'short' });
  return (
    <View style={styles.place}>
      <Card style={styles.card} onPress={() => onOpen(day)} onLongPress={onLongPress} deferLongPress>
        <Row style={styles.head}>
          <Icon name={task.kind === 'game' ? 'play-circle' : 'check-square'} size={14} color={C.orange} />
          <Txt size={10} color={C.sageDark} style={styles.wide}>{`Шаг к близости · ${date}`}</Txt>
          {done.length > 0 && <Txt size={9} color={C.muted}>{`${done.length}/2`}</Txt>}
        </Row>
        <Row style={styles.body}>
          <View style={[styles.wide, styles.texts]}>
            <Txt size={18} weight="serif" style={styles.title}>
              {worded(task.title)}
            </Txt>
            {hasRubies(state) ? (
              reward > 0 && <Rubies amount={reward} />
            ) : (
              <ActivityMeta minutes={task.minutes} reward={reward} />
            )}
          </View>
          <Icon name="arrow-up-right" size={18} />
        </Row>
      </Card>
      {/* The button to dismiss the card lies over it and not in it: the card is a button, and may hold no other. */}
      <View style={styles.dismiss}>
        <DismissSuggestion suggestionKey={suggestionKey} label="Скрыть шаг на сегодня" />
      </View>
    </View>
  );
}

/**
 * With rubies the amount is fixed, and the kind of task doesn't matter. Otherwise a game that is
 * new to the reader brings `TASK_POINTS` + 20, and a repeated game or another task just
 * `TASK_POINTS`.
 */
function rewardOf(state: PairState, { kind, gameId = '' }: DailyTask): number {
  if (hasRubies(state)) return RUBY_QUEST;
  // Asks only about the reader's own list, so the same game can be worth more to one partner than
  // to the other.
  const newGame = kind === 'game' && !state.completedBy[state.activePerson].includes(gameId);
  return TASK_POINTS + (newGame ? NEW_GAME_POINTS : 0);
}

function Rubies({ amount }: { amount: number }) {
  return (
    <Row style={styles.rubies}>
      <Txt size={11} color={RUBY_GAIN}>{`+${amount}`}</Txt>
      <RubyIcon size={14} />
    </Row>
  );
}

/**
 * The dismiss button is taken out of the layout and placed over the upper right corner. The head's
 * right padding of 28 keeps the date and the count from running under it.
 */
const styles = StyleSheet.create({
  place: { marginVertical: 4 },
  card: { ...dialogueSystemSurface, gap: 8, padding: 12 },
  head: { gap: 6, minHeight: 16, paddingRight: 28 },
  body: { gap: 12 },
  wide: { flex: 1 },
  texts: { gap: 7 },
  title: { lineHeight: 24 },
  rubies: { gap: 3 },
  dismiss: { position: 'absolute', top: 7, right: 8 },
});
