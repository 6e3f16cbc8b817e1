import type { QuestionDialogueView } from '@/domain/activities/questionSteps';
import { voice } from '@/domain/dialogue/dialogueTexts';
import type { Gender } from '@/domain/language/wording';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { SummaryContent } from './DialogueSummaryCard';

type Around = { partnerName: string; partnerGender: Gender; session: ScenarioSession };

/** The card of a step, unless it is a question whose answers are open. The title is not worded yet. */
export function questionSummary(view: QuestionDialogueView, around: Around): SummaryContent {
  return {
    title: view.kind === 'task' ? view.prompt : view.title,
    subtitle: [nextStep(view, around), placeOf(view, around.session)].filter(Boolean).join(' · '),
    chevron: view.requiresAnswer || view.ready,
  };
}

/** The steps of a scenario share its title, and would all read the same. */
function placeOf({ kind, stepId }: QuestionDialogueView, { cards }: ScenarioSession): string | undefined {
  if (kind !== 'scenario' || cards.length < 2) return undefined;
  return `${cards.findIndex(({ id }) => id === stepId) + 1} из ${cards.length}`;
}

function nextStep(view: QuestionDialogueView, { partnerName, partnerGender, session }: Around): string {
  const { kind, ready, requiresAnswer, instruction } = view;
  // The rules don't know anybody's gender: the account does.
  const text = [voice.answerToReveal, voice.waitingForAnswer].find(
    (each) => each(partnerName) === instruction,
  );
  const said = text?.(partnerName, partnerGender) ?? instruction;
  if (kind === 'question') return said;
  if (ready) return kind === 'task' || session.endedAt ? 'Открыть ответы' : 'Продолжить сценарий';
  if (requiresAnswer) return kind === 'task' ? 'Ответить' : 'Открыть сценарий';
  return said;
}

/** Such an answer is cut until the reader asks for the rest. */
export const isLongAnswer = (text: string) => text.length > 280 || text.split('\n').length > 5;
