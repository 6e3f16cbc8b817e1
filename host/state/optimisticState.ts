import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { asking, isWanted } from '@/domain/activities/answeredQuestions';
import { serverNow, uptime } from '@/domain/base/clocks';
import type { Person } from '@/domain/base/common';
import { otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { ActionOf, Reduce, StoreAction } from '@/store/actions';

/**
 * Optimistic updates: gives the state to show, which is the one that the server has confirmed with all that still waits
 * in the outbox replayed over it. Gives nothing when that is the same as last time. While a long outbox is being sent
 * it may also give nothing for a moment, and then calls `lookAgain`.
 */
export type OptimisticState = (confirmed: PairState, items: readonly OutboxItem[]) => PairState | undefined;

/** Up to this many waiting actions are replayed at every change. With more of them, replays may be put off. */
const FEW = 50;

/** @param lookAgain called when a state was held back and can be shown now, so that the caller asks for it again */
export function createOptimisticState(
  activePerson: Person,
  reduce: Reduce,
  lookAgain: () => void = () => {},
): OptimisticState {
  let last:
    | { confirmed: PairState; actions: StoreAction[]; failures: unknown[]; shown: PairState }
    | undefined;
  /** How long the last replay of the whole outbox took, and when it ended. */
  let replayed = { took: 0, at: 0 };
  let heldBack: ReturnType<typeof setTimeout> | undefined;
  /**
   * The time of each answer that waits in the outbox, by the id of its item. Every replay uses the same time, so that
   * the answer's message in the dialogue keeps it.
   */
  const answeredAt = new Map<string, number>();

  function replay(state: PairState, { id, action }: OutboxItem): PairState {
    // Nothing shows yet of a game on two phones: it begins only when the server has dealt its questions.
    if (action.type === 'GUESS_START' && action.mode === 'two-devices') return state;
    try {
      if (action.type !== 'SCENARIO_ANSWER') return reduce(state, action);
      const now = answeredAt.get(id) ?? action.now ?? serverNow();
      answeredAt.set(id, now);
      const before = withheld(state, action);
      const next = reduce(before, { ...action, now });
      // If `withheld` has hidden the partner's answer, the question's card in the dialogue doesn't change yet either.
      // Otherwise, looking at the card would mark the hidden answer as read.
      return before === state ? next : { ...next, messages: state.messages };
    } catch {
      // An action on which the reducer fails must not hide the others. The server decides what becomes of it.
      return state;
    }
  }

  return (confirmed, items) => {
    const actions = items.map(({ action }) => action);
    // While an answer waits in the outbox, a failed attempt to send also makes a new state, although no action has
    // changed. So the screens render again and can show the error.
    const answers = actions.some(({ type }) => type === 'SCENARIO_ANSWER');
    const failures = answers ? items.map(({ error }) => error) : [];
    if (
      last?.confirmed === confirmed &&
      sameEntries(last.actions, actions) &&
      (!answers || sameEntries(last.failures, failures))
    ) {
      return undefined;
    }
    // Mostly one action has been added at the end. Only that one is replayed then, however long the outbox is.
    const goesOn =
      last?.confirmed === confirmed && last.actions.every((action, index) => action === actions[index]);
    // After weeks without a connection, thousands of actions are sent one by one. The shown state has them already, so
    // it needn't be worked out again after each of them.
    const someLeft = last !== undefined && actions.length < last.actions.length;
    const wait = replayed.at + 9 * replayed.took - uptime();
    if (someLeft && items.length > FEW && wait > 0) {
      const known = new Set(last?.actions);
      if (actions.every((action) => known.has(action))) {
        // The confirmed state may have something new from the partner. So the caller is asked to look again as soon as
        // the next replay is due.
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
 * The state without the partner's answer to the question that `person` has just answered. The partner's answer is shown
 * only when the server has confirmed the answer of `person`. Otherwise `person` could read it, and then take back their
 * own answer before it is sent.
 */
function withheld(state: PairState, { id, person }: ActionOf<'SCENARIO_ANSWER'>): PairState {
  const { scenarioSessions } = state;
  const [card] = scenarioSessions.find((session) => session.id === id)?.cards ?? [];
  const asksIt = card && asking(card);
  // With an action or an agreement, both partners only confirm what the card says. So there is nothing to hide.
  const hides = ({ cards, index }: ScenarioSession) =>
    cards[index]?.answerFormat !== 'action' && !cards[index]?.agreement;
  // When both have begun the same question, each in a session of their own, the answer goes into the one in which the
  // partner waits for it.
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
