import { aiVisibleCards } from '@/domain/ai/aiCards';
import { aiOptionalSources, aiPreferences } from '@/domain/ai/aiConsent';
import { collectAiSources } from '@/domain/ai/aiSources';
import { otherPerson } from '@/domain/pair/persons';
import type { AiOptionalSource, AiSourceKind, AiSourceReference } from '@/domain/records/ai';
import type { PairState, Person } from '@/domain/records/pairState';
import type { AiExplanation } from '@/store/functionContract';

export const aiSourceLabels: Readonly<Record<AiSourceKind, string>> = {
  nuances: 'Мои тонкости',
  mood: 'Настрой',
  answers: 'Ответы на вопросы',
  chat: 'Переписка',
  moments: 'Моменты',
  notes: 'Общие заметки',
  wishes: 'Общие желания и планы',
};

/** The explanation with only those cards whose sources are unchanged and still allowed by both partners. */
export function currentAiExplanation(state: PairState, explanation: AiExplanation): AiExplanation {
  const visible = new Map(aiVisibleCards(state).map((card) => [card.id, card]));
  const tokens = new Map(collectAiSources(state).map(({ id, token }) => [id, token]));
  // `collectAiSources` takes only the newest messages. A message that is too old for it still counts as unchanged.
  const unchanged = ({ id, kind, token }: AiSourceReference) =>
    tokens.has(id) ? tokens.get(id) === token : kind === 'chat';

  const cards = explanation.cards.filter(({ id, prompt, sources }) => {
    const card = visible.get(id);
    if (card?.prompt !== prompt || card.sources.length !== sources.length) return false;
    return sources.every((source) => unchanged(source) && card.sources.some((own) => same(own, source)));
  });
  return { ...explanation, cards };
}

const same = (a: AiSourceReference, b: AiSourceReference) =>
  a.id === b.id && a.kind === b.kind && a.token === b.token;

/** The explanation as plain text, with numbered sources. Empty when nothing of it may be shown. */
export function aiExplanationText(
  state: PairState,
  explanation: AiExplanation,
  formatText: (text: string) => string = (text) => text,
): string {
  const { cards, createdAt, ruleVersion } = currentAiExplanation(state, explanation);
  if (cards.length === 0) return '';
  const byId = new Map(cards.flatMap(({ sources }) => sources.map((source) => [source.id, source])));
  const ids = [...byId.keys()];
  const mark = ({ id }: AiSourceReference) => `[${ids.indexOf(id) + 1}]`;
  const consent = (person: Person, source: AiOptionalSource) => {
    const { enabled, sources } = aiPreferences(state, person);
    return enabled && sources[source] ? 'включено' : 'выключено';
  };
  const reader = state.activePerson;

  return [
    'Разбор подборки Kerno',
    createdAt && `Создана: ${new Date(createdAt).toISOString()}`,
    ruleVersion && `Версия правил: ${ruleVersion}`,
    'Ниже — источники, на которые сослалась модель. Их наличие само по себе не доказывает персональность вопроса.',
    '\nРазрешения сейчас (твоё / партнёра):',
    ...aiOptionalSources.map(
      ({ id, title }) => `${title}: ${consent(reader, id)} / ${consent(otherPerson(reader), id)}`,
    ),
    ...cards.map(
      ({ title, prompt, sources }, index) =>
        `\n${index + 1}. ${formatText(title)}\n${formatText(prompt)}\nИсточники: ${sources.map(mark).join(', ')}`,
    ),
    '\nИсточники:',
    ...[...byId.values()].map((source) => `${mark(source)} ${aiSourceLabels[source.kind]}\n${source.text}`),
  ]
    .filter(Boolean)
    .join('\n');
}
