import type { QuestionDialogueView } from '@/domain/activities/questionSteps';
import { voice } from '@/domain/dialogue/dialogueTexts';
import type { Gender } from '@/domain/language/wording';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { SummaryContent } from './DialogueSummaryCard';

type Around = { partnerName: string; partnerGender: Gender; session: ScenarioSession };

/**
 * What the card of a question, a task or a step of a scenario says, as long as it doesn't show answers. The caller
 * still has to put the title into the form for the reader's gender.
 */
export function questionSummary(view: QuestionDialogueView, around: Around): SummaryContent {
  return {
    title: view.kind === 'task' ? view.prompt : view.title,
    subtitle: [nextStep(view, around), placeOf(view, around.session)].filter(Boolean).join(' · '),
    chevron: view.requiresAnswer || view.ready,
  };
}

/** The number of a scenario's step, such as «2 из 5». It tells the steps apart, since all have the same title. */
function placeOf({ kind, stepId }: QuestionDialogueView, { cards }: ScenarioSession): string | undefined {
  if (kind !== 'scenario' || cards.length < 2) return undefined;
  return `${cards.findIndex(({ id }) => id === stepId) + 1} из ${cards.length}`;
}

function nextStep(view: QuestionDialogueView, { partnerName, partnerGender, session }: Around): string {
  const { kind, ready, requiresAnswer, instruction } = view;
  // `instruction` was made without the partner's gender. So the same text is made again, now in the form for that
  // gender.
  const text = [voice.answerToReveal, voice.waitingForAnswer].find(
    (each) => each(partnerName) === instruction,
  );
  const said = text?.(partnerName, partnerGender) ?? instruction;
  if (kind === 'question') return said;
  if (ready) return kind === 'task' || session.endedAt ? 'Открыть ответы' : 'Продолжить сценарий';
  if (requiresAnswer) return kind === 'task' ? 'Ответить' : 'Открыть сценарий';
  return said;
}

/** Whether an answer is so long that only its beginning shows until the reader asks for the rest. */
export const isLongAnswer = (text: string) => text.length > 280 || text.split('\n').length > 5;
