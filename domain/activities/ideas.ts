import { fieldsOf } from '@/domain/base/shapes';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { ScenarioSession } from '@/domain/records/sessions';

/**
 * Some activities first ask both partners for ideas, then let each react to all of them, and then show
 * what is left to talk about. A person's ideas are stored as one text, with each idea on a line of its own. Their
 * reactions are stored as `reactionsMark` and a JSON list of `IdeaReaction`.
 */
export type Idea = { id: string; text: string };
export type IdeaChoice = 'interested' | 'discuss' | 'no';
export type IdeaReaction = Idea & { choice: IdeaChoice };

type IdeaSession = Pick<ScenarioSession, 'cards' | 'index' | 'answers'>;

export const ideaChoices: ReadonlyArray<{ id: IdeaChoice; title: string }> = [
  { id: 'interested', title: 'Интересно' },
  { id: 'discuss', title: 'Обсудим' },
  { id: 'no', title: 'Не моё' },
];

export const reactionsMark = 'activity-reactions:';
const longestIdea = 240;

const folded = (text: string) => text.toLowerCase();

/** One to three different ideas, without the list marks that people put in front of them. */
export function parseIdeas(text: string): string[] | undefined {
  const ideas = text
    .split('\n')
    .map((line) => line.replace(/^\s*(?:[-•]|\d+[.)])\s*/, '').trim())
    .filter(Boolean);
  const different = new Set(ideas.map(folded)).size === ideas.length;
  const fits = ideas.length >= 1 && ideas.length <= 3 && ideas.every((idea) => idea.length <= longestIdea);
  return fits && different ? ideas : undefined;
}

export const encodeIdeaReactions = (reactions: readonly IdeaReaction[]): string =>
  reactionsMark + JSON.stringify(reactions);

export function ideaReactions(value: unknown): IdeaReaction[] | undefined {
  if (typeof value !== 'string' || !value.startsWith(reactionsMark)) return undefined;
  let list: unknown;
  try {
    list = JSON.parse(value.slice(reactionsMark.length));
  } catch {
    return undefined;
  }
  if (!Array.isArray(list) || !list.every(isReaction)) return undefined;
  return new Set(list.map(({ id }) => id)).size === list.length ? list : undefined;
}

function isReaction(value: unknown): value is IdeaReaction {
  const { id, text, choice } = fieldsOf(value);
  return (
    typeof id === 'string' &&
    /^(?:me|partner):[0-2]$/.test(id) &&
    typeof text === 'string' &&
    text.trim() !== '' &&
    text.length <= longestIdea &&
    ideaChoices.some((known) => known.id === choice)
  );
}

export function ideaReactionsLabel(answer: unknown): string | undefined {
  return ideaReactions(answer)
    ?.map(({ text, choice }) => `${text} — ${ideaChoices.find(({ id }) => id === choice)?.title}`)
    .join('\n');
}

/** The earlier card that `card` builds on. None before the session has reached `card`. */
function earlierCard({ cards, index }: IdeaSession, card: MaterialCard, sourceId?: string) {
  const position = cards.findIndex(({ id }) => id === card.id);
  const source = cards.findIndex(({ id }) => id === sourceId);
  return source >= 0 && source < position && index >= position ? cards[source] : undefined;
}

/** What a card asks to react to: the ideas of both. One that both had stands only once. */
export function ideasForCard(session: IdeaSession, card: MaterialCard): Idea[] {
  const source = earlierCard(session, card, card.ideaSourceId);
  if (source?.answerFormat !== 'ideas') return [];
  const answers = session.answers[source.id];
  const mine = parseIdeas(answers?.me ?? '');
  const partners = parseIdeas(answers?.partner ?? '');
  if (!mine || !partners) return [];

  const known = new Set(mine.map(folded));
  return [
    ...mine.map((text, i) => ({ id: `me:${i}`, text })),
    ...partners
      .map((text, i) => ({ id: `partner:${i}`, text }))
      .filter(({ text }) => !known.has(folded(text))),
  ];
}

export function validIdeaReactions(session: IdeaSession, card: MaterialCard, answer: unknown): boolean {
  const ideas = ideasForCard(session, card);
  const reactions = ideaReactions(answer);
  return (
    ideas.length > 0 &&
    reactions?.length === ideas.length &&
    ideas.every((idea) => reactions.some(({ id, text }) => id === idea.id && text === idea.text))
  );
}

/** The ideas that neither partner has ruled out. */
export function ideasToDiscuss(session: IdeaSession, card: MaterialCard): Idea[] {
  const source = earlierCard(session, card, card.reactionSourceId);
  if (source?.answerFormat !== 'idea-reactions') return [];
  const { me, partner } = session.answers[source.id] ?? {};
  if (!validIdeaReactions(session, source, me) || !validIdeaReactions(session, source, partner)) return [];

  const reactions = [...(ideaReactions(me) ?? []), ...(ideaReactions(partner) ?? [])];
  const refused = new Set(reactions.filter(({ choice }) => choice === 'no').map(({ id }) => id));
  return ideasForCard(session, source).filter(({ id }) => !refused.has(id));
}
