import { sessionOrganizer } from '@/domain/activities/questionSteps';
import type { Person } from '@/domain/base/common';
import type { ScenarioSession } from '@/domain/records/sessions';
import { ActivityTextResponse } from '@/features/activities/answers/ActivityTextResponse';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { usePartnerUpdates } from '@/ui/activity/activityWatches';
import { Button } from '@/ui/kit/Button';
import type { ScenarioStep } from './scenarioStep';

type Props = {
  session: ScenarioSession;
  step: ScenarioStep;
  person: Person;
  category: string | undefined;
  active: boolean;
  value: string;
  onChange: (text: string) => void;
  onSubmit: (text: string) => void;
  onClose: () => void;
};

/** Before an agreement can be confirmed, the organiser puts it into words. */
export function AgreementWording({ session, step, person, category, active, onClose, ...field }: Props) {
  const organizes = sessionOrganizer(session) === person;
  usePartnerUpdates(active && step.takesAnswers && !organizes);
  return (
    <>
      <ActivityPromptCard
        literal
        kindLabel="Сценарий"
        title="Одна общая формулировка"
        description={
          organizes
            ? 'Собери то, о чём вы договорились, в одно конкретное предложение. Партнёр увидит его перед подтверждением.'
            : 'Организатор запишет вашу общую формулировку. После этого каждый сможет подтвердить её или вернуться к обсуждению.'
        }
        category={category}
        progress={step.progress}
      />
      <ActivityActions fullWidth order={-10}>
        {/* At a step that takes no answers, the store would refuse the wording, and what was typed would be lost. */}
        {organizes && step.takesAnswers ? (
          <ActivityTextResponse
            label="Формулировка договорённости"
            submitLabel="Отправить формулировку"
            placeholder="Что именно, кто и когда…"
            {...field}
          />
        ) : (
          <Button title="Готово" onPress={onClose} />
        )}
      </ActivityActions>
    </>
  );
}
