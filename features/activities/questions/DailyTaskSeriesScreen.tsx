import { assignedTask, dailyTaskMaterialIds, dailyTaskMemberAnswered } from '@/domain/activities/dailyTasks';
import type { DayStamp } from '@/domain/base/common';
import { catalogueQuestion } from '@/domain/recommendation/questionPool';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { useCatalogue } from '@/host/state/useCatalogue';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { ActivitySheetHost } from '@/ui/activity/activityContexts';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { EmptyScreen } from '@/ui/kit/EmptyScreen';
import { SingleAnswer } from './SingleAnswer';

type Props = { day: DayStamp; onClose: () => void };

/** A task of the day that is several questions, as a stack of cards. It opens on the first that is unanswered. */
export function DailyTaskSeriesScreen({ day, onClose }: Props) {
  const { state } = useApp();
  const catalogue = useCatalogue();
  const task = catalogue.read(() => assignedTask(day, state.dailyTasks[day]));
  // An update of the catalogue may have taken a question away.
  const questions = catalogue.read(() =>
    dailyTaskMaterialIds(task).flatMap((id) => catalogueQuestion(id) ?? []),
  );
  const completed = questions.map(({ sourceGameId }) =>
    dailyTaskMemberAnswered(state, day, sourceGameId, state.activePerson),
  );

  const [wanted, setWanted] = usePlace(`series of ${day}`, completed.indexOf(false));
  const count = questions.length;
  const position = Math.max(0, Math.min(wanted, count - 1));
  const question = questions[position];
  const previewOf = (index: number) => questions[index] && { title: questions[index].prompt };
  const navigation: CardNavigation = {
    stackPosition: position,
    progress: `${position + 1} / ${count}`,
    canPrevious: position > 0,
    canNext: position < count - 1,
    previous: () => setWanted(position - 1),
    next: () => setWanted(position + 1),
    previousCount: position,
    nextCount: count - position - 1,
    series: { title: task.title, index: position, count, completed },
    previousPreview: previewOf(position - 1),
    nextPreview: previewOf(position + 1),
  };

  return (
    <ActivitySheet
      headerTitle="Шаг к близости"
      materialTitle={question?.prompt ?? task.title}
      navigation={navigation}
      onClose={onClose}
    >
      <ActivitySheetHost value>
        {question ? (
          <SingleAnswer
            key={question.sourceGameId}
            question={question}
            taskDay={day}
            controls={navigation}
            onClose={onClose}
          />
        ) : (
          <EmptyScreen note="Эта карточка недоступна." />
        )}
      </ActivitySheetHost>
    </ActivitySheet>
  );
}
