import { answeredMaterialIds, wentOnIn } from '@/domain/activities/answeredQuestions';
import { skippedAnswer } from '@/domain/activities/answers';
import { serverNow } from '@/domain/base/clocks';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import { sessionDraftKey } from '@/domain/recommendation/questionPool';
import { type RandomSource, shuffled } from '@/domain/recommendation/randomDraws';
import type { PairState } from '@/domain/records/pairState';
import type { BrowseItem } from '@/features/activities/browse/browseItems';
import type { TripletPlan } from '@/features/activities/browse/tripletPlan';
import { itemId } from './itemTexts';

const RECENT = 24 * 60 * 60 * 1000;

type Answered = Pick<PairState, 'activePerson' | 'scenarioSessions' | 'messages' | 'chatPage'>;

/**
 * When the cards of each session were answered, going by the messages in the dialogue. `chatPage` has the times of the
 * messages that this device doesn't hold.
 */
function answerTimes({ activePerson, messages, chatPage }: Answered, now: number) {
  const bySession = new Map<string, { step?: string; at: number }[]>();
  const add = (session: string | undefined, step: string | undefined, at: number | undefined) => {
    if (!session || !at || at < 0 || at > now) return;
    const known = bySession.get(session);
    if (known) known.push({ step, at });
    else bySession.set(session, [{ step, at }]);
  };
  for (const {
    scenarioSessionId,
    scenarioStepId,
    forwardedFrom,
    actor,
    systemEvent,
    createdAt,
  } of messages) {
    const own = actor === activePerson ? systemEvent?.updatedAt : undefined;
    if (!forwardedFrom) add(scenarioSessionId, scenarioStepId, own ?? createdAt);
  }
  for (const { session, step, actor, updated, at } of chatPage?.activityRefs ?? []) {
    add(session, step, actor === activePerson ? (updated ?? at) : at);
  }
  return bySession;
}

/** What the active person has answered in the last 24 hours: the ids of those cards, materials, questions and games. */
export function recentCollectionAnswers(state: Answered, now: number = serverNow()): Set<string> {
  const { activePerson } = state;
  const times = answerTimes(state, now);
  const recent = new Set<string>();
  for (const session of state.scenarioSessions) {
    const { cards, answers, organizer, invitedBy } = session;
    if (session.interaction === 'one-way' && (organizer ?? invitedBy) !== activePerson) continue;
    for (const { id } of cards) {
      const answer = answers[id]?.[activePerson];
      if (!answer?.trim() || answer === skippedAnswer) continue;
      const told = (times.get(session.id) ?? []).filter(({ step }) =>
        step ? step === id : cards.length === 1,
      );
      const time = told.length > 0 ? Math.max(...told.map(({ at }) => at)) : session.createdAt;
      if (!(time > 0 && time <= now && now - time < RECENT)) continue;
      const gameId = session.gameId.replace(/^single-question:/, '');
      for (const name of [id, session.catalogueId, session.sourceQuestionId, gameId]) {
        if (name) recent.add(name);
      }
    }
  }
  return recent;
}

/** Returns a test for cards that the person has answered. An answer counts for all materials with the same text. */
function everAnswered(state: Answered, now: number): (id: string) => boolean {
  const recent = new Set([...recentCollectionAnswers(state, now), ...answeredMaterialIds(state, now)]);
  const textOf = (id: string) => catalogueMaterial(id)?.prompt;
  const texts = new Set([...recent].map(textOf));
  texts.delete(undefined);
  return (id) => recent.has(id) || texts.has(textOf(id));
}

/**
 * Whether the answer of a draft has already been sent. A card deletes its draft only once the server has the answer. If
 * the card was closed before that, the draft is still stored.
 */
function isSent({ activePerson, scenarioSessions }: Answered, draft: string): boolean {
  return scenarioSessions.some((session) =>
    session.cards.some(
      ({ id }) =>
        sessionDraftKey(session.id, id) === draft &&
        (session.answers[id]?.[activePerson] || wentOnIn(scenarioSessions, session)),
    ),
  );
}

/**
 * Tells which cards have half-typed answers.
 *
 * @param begun the keys of drafts
 */
export function halfTyped(state: Answered, begun: readonly string[]): (id: string) => boolean {
  const drafts = begun.filter((key) => !isSent(state, key));
  // The key of a draft contains the id of its card. A digit after it belongs to another id: 101 isn't 10.
  return (id) =>
    drafts.some((key) =>
      key
        .split(id)
        .slice(1)
        .some((rest) => !/^\d/.test(rest)),
    );
}

/** Shuffles the cards at every opening. Half-typed answers come first, answered cards last. A series stays together. */
export function collectionBrowseOrder(
  state: Answered,
  plan: TripletPlan | undefined,
  items: readonly BrowseItem[],
  now: number = serverNow(),
  random: RandomSource = Math.random,
  begun: readonly string[] = [],
): { plan: TripletPlan | undefined; items: BrowseItem[] } {
  const isAnswered = everAnswered(state, now);
  const isBegun = halfTyped(state, begun);
  const placeOf = (ids: readonly string[]) => {
    if (ids.some(isBegun)) return 0;
    return ids.some(isAnswered) ? 2 : 1;
  };
  const dealt = <Entry>(entries: readonly Entry[], idsOf: (entry: Entry) => readonly string[]) => {
    const drawn = shuffled(entries, random).map((entry) => ({ entry, place: placeOf(idsOf(entry)) }));
    return drawn.sort((one, other) => one.place - other.place).map(({ entry }) => entry);
  };
  if (!plan) return { plan, items: dealt(items, (item) => [itemId(item)]) };

  const uncut = [...plan.items];
  const runs = dealt(
    plan.batches.map((batch) => ({ batch, items: uncut.splice(0, batch.materialIds.length) })),
    ({ batch }) => batch.materialIds,
  );
  const ordered = runs.flatMap((run) => run.items);
  return { plan: { ...plan, batches: runs.map(({ batch }) => batch), items: ordered }, items: ordered };
}
