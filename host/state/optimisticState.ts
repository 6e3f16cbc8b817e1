import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { asking, isWanted } from '@/domain/activities/answeredQuestions';
import { serverNow, uptime } from '@/domain/base/clocks';
import type { Person } from '@/domain/base/common';
import { otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { ActionOf, Reduce, StoreAction } from '@/store/actions';

/**
 * Optimistic updates: gives the state to show, which is the one that the server has confirmed with all that still waits in
 * the outbox replayed over it. Gives nothing while that is the same as last time, nor for a moment while thousands leave.
 */
export type OptimisticState = (confirmed: PairState, items: readonly OutboxItem[]) => PairState | undefined;

/** So many are replayed at once, however often something changes. */
const FEW = 50;

/** @param lookAgain called when it has held something back, and would show it now */
export function createOptimisticState(
  activePerson: Person,
  reduce: Reduce,
  lookAgain: () => void = () => {},
): OptimisticState {
  let last:
    | { confirmed: PairState; actions: StoreAction[]; failures: unknown[]; shown: PairState }
    | undefined;
  /** How long the last replay of all took, and when it ended. */
  let replayed = { took: 0, at: 0 };
  let heldBack: ReturnType<typeof setTimeout> | undefined;
  /** By item: what follows from the time of an answer must not move while the answer waits. */
  const answeredAt = new Map<string, number>();

  function replay(state: PairState, { id, action }: OutboxItem): PairState {
    // A game on two phones begins when the server has dealt its questions.
    if (action.type === 'GUESS_START' && action.mode === 'two-devices') return state;
    try {
      if (action.type !== 'SCENARIO_ANSWER') return reduce(state, action);
      const now = answeredAt.get(id) ?? action.now ?? serverNow();
      answeredAt.set(id, now);
      const before = withheld(state, action);
      const next = reduce(before, { ...action, now });
      // Its card changes when the answers open: whoever had read that already would never hear of it.
      return before === state ? next : { ...next, messages: state.messages };
    } catch {
      // One that can't be shown must not hide the others. The server will judge it.
      return state;
    }
  }

  return (confirmed, items) => {
    const actions = items.map(({ action }) => action);
    // Whoever waits for an answer to be sent is told of its failures as well.
    const answers = actions.some(({ type }) => type === 'SCENARIO_ANSWER');
    const failures = answers ? items.map(({ error }) => error) : [];
    if (
      last?.confirmed === confirmed &&
      sameEntries(last.actions, actions) &&
      (!answers || sameEntries(last.failures, failures))
    ) {
      return undefined;
    }
    // Mostly one action has been added: whoever acts must not feel how many are waiting already.
    const goesOn =
      last?.confirmed === confirmed && last.actions.every((action, index) => action === actions[index]);
    // After weeks without a connection thousands leave one by one. What shows has them already, and follows now and then.
    const someLeft = last !== undefined && actions.length < last.actions.length;
    const wait = replayed.at + 9 * replayed.took - uptime();
    if (someLeft && items.length > FEW && wait > 0) {
      const known = new Set(last?.actions);
      if (actions.every((action) => known.has(action))) {
        // The partner may have said something meanwhile, and nothing else may change for long.
        heldBack ??= setTimeout(() => {
          heldBack = undefined;
          lookAgain();
        }, wait);
        return undefined;
      }
    }
    clearTimeout(heldBack);
    heldBack = undefined;
    const begun = uptime();
    const waiting = new Set(items.map(({ id }) => id));
    for (const id of answeredAt.keys()) {
      if (!waiting.has(id)) answeredAt.delete(id);
    }
    const shown =
      last && goesOn && last.actions.length < actions.length
        ? items.slice(last.actions.length).reduce(replay, last.shown)
        : items.reduce(replay, { ...confirmed, activePerson, hydrated: true });
    if (!goesOn) replayed = { took: uptime() - begun, at: uptime() };
    last = { confirmed, actions, failures, shown };
    return shown;
  };
}

/**
 * The partner's answer opens by the word of the server. This one may still be refused, or be taken back before anybody has heard of
 * it, and theirs would have been read for nothing.
 */
function withheld(state: PairState, { id, person }: ActionOf<'SCENARIO_ANSWER'>): PairState {
  const { scenarioSessions } = state;
  const [card] = scenarioSessions.find((session) => session.id === id)?.cards ?? [];
  const asksIt = card && asking(card);
  // Everybody knows of a deed, and of what is agreed to.
  const hides = ({ cards, index }: ScenarioSession) =>
    cards[index]?.answerFormat !== 'action' && !cards[index]?.agreement;
  // Of a question that both have begun, it goes to where the partner waits.
  const opens = (session: ScenarioSession) =>
    isWanted(session, person) && hides(session) && (session.id === id || asksIt?.(session));
  if (!scenarioSessions.some(opens)) return state;
  return {
    ...state,
    scenarioSessions: scenarioSessions.map((session) => {
      if (!opens(session)) return session;
      const { id: step = '' } = session.cards[session.index] ?? {};
      const answers = { ...session.answers, [step]: {} };
      return { ...session, answers, answerPreload: { person: otherPerson(person) } };
    }),
  };
}

function sameEntries(a: readonly unknown[], b: readonly unknown[]): boolean {
  return a.length === b.length && a.every((entry, index) => entry === b[index]);
}
