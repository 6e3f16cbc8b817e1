/*
 * Makes random fields for actions on what two people do together: card sessions, daily tasks,
 * games and dates. A session is built from the catalogue, and openSessions then reduces the state
 * to the sessions that still have a current card. The makers for proposing, answering, moving on
 * and skipping pick from that list, each with its own condition, so they yield nothing until a
 * start has put a session into the state. The task makers share the day given by rubyDay, which is
 * also the key into dailyTasks.
 */
import { encodeMediaAnswer, skippedAnswer, validActivityAnswer } from '@/domain/activities/answers';
import { dailyTaskCatalog, dailyTaskMaterialIds, taskForDay } from '@/domain/activities/dailyTasks';
import { catalogueMaterials, materialCards } from '@/domain/catalogue/liveCatalogue';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { rubyDay } from '@/domain/rewards/rubies';
import type {
  ActivityAction,
  DateSessionAction,
  RewardAction,
  SessionAction,
  TaskAction,
} from '@/store/actions';
import { type Chances, idAmong, type Makers, seldom } from '@/store/testing/chances';
import { date, person, title } from './contents';

/**
 * session draws one of three lists first and a material second. These two narrower lists therefore
 * give materials with several cards, and those with an agreement among them, extra chances to come
 * up.
 */
const ofManySteps = catalogueMaterials.filter(({ cards = [] }) => cards.length > 1);
const withAgreement = ofManySteps.filter(({ agreement }) => agreement);

function session(chances: Chances): ScenarioSession {
  const { draw, now } = chances;
  const base = { id: draw.id(), createdAt: now, index: 0, answers: {} };
  const task = draw.one(dailyTaskCatalog.filter(({ kind }) => kind !== 'game'));
  // About a fifth of the sessions are a daily task with a single card made from its prompt.
  if (task && draw.chance(0.2)) {
    const cards = [{ id: task.id, prompt: task.prompt }];
    return {
      ...base,
      gameId: `task:${task.id}`,
      title: task.title,
      cards,
      activityKind: 'task',
      taskId: task.id,
    };
  }
  // Has to come from rubyDay, like the day in TASK_ENSURE and TASK_COMPLETE, so that taskDay names
  // the same day as they do.
  const today = rubyDay(chances.state, now);
  const ofDay = dailyTaskMaterialIds(taskForDay(today) ?? dailyTaskCatalog[0]);
  const forDay = draw.chance(0.3);
  const material = draw.one(
    forDay
      ? catalogueMaterials.filter(({ id }) => ofDay.includes(id))
      : (draw.one([withAgreement, ofManySteps, catalogueMaterials]) ?? []),
  );
  // Reached when the chosen list is empty, for instance when no catalogue material belongs to the
  // task of the day.
  if (!material)
    return { ...base, gameId: 'question', title: '', cards: [{ id: 'q', prompt: 'Чай или кофе?' }] };
  const all = materialCards(material);
  // Starts at a random card and keeps the rest, so sessions differ in length but never lose their
  // last card: of four cards, a draw of 3 leaves one. A session left with one card is then marked
  // as a question below.
  const cards = all.slice(draw.whole(all.length));
  return {
    ...base,
    gameId: material.id,
    title: material.title,
    cards,
    ...(cards.length === 1 && { activityKind: 'question' }),
    ...(cards.length === 1 && material.interaction && { interaction: material.interaction }),
    ...(forDay && { taskDay: today }),
  };
}

/**
 * A session is open while it has no endedAt and its index still points at a card. The answers are
 * those to that card alone, and an empty object when nobody has answered.
 */
const openSessions = ({ scenarioSessions }: PairState) =>
  scenarioSessions.flatMap((each) => {
    const card = each.cards[each.index];
    return each.endedAt || !card ? [] : [{ session: each, card, answers: each.answers[card.id] ?? {} }];
  });

function answer({ draw }: Chances, card: MaterialCard, to: ScenarioSession): string {
  const recorded = { uri: 'brenta-file:remote/a', mimeType: 'audio/mp4', seconds: 3 };
  const answers = [
    ...(card.options ?? []),
    'Сделано',
    encodeMediaAnswer({ kind: 'photo', uri: 'brenta-file:remote/a', mimeType: 'image/jpeg', caption: 'Мы' }),
    encodeMediaAnswer({ kind: 'voice', ...recorded }),
    'Подтверждаю',
    'Чай',
  ];
  // The list above mixes the card's options with media and plain texts, and only those valid for
  // this card are drawn from. If none is, the last resort is sent without that check.
  return draw.one(answers.filter((each) => validActivityAnswer(card, each, to))) ?? 'Чай';
}

export const sessionActions: Makers<SessionAction['type']> = {
  SCENARIO_START: (chances) =>
    (!openSessions(chances.state).length || chances.draw.chance(0.2)) && { session: session(chances) },
  // Reuses session for the id and times, then overrides the cards. Interaction is cleared because
  // it would belong to the material that was replaced.
  QUESTION_SEND: (chances) => ({
    session: {
      ...session(chances),
      cards: [{ id: 'q', prompt: 'Кто?' }],
      activityKind: 'question',
      interaction: undefined,
    },
  }),
  SCENARIO_PROPOSE: (chances) => {
    const open = chances.draw.one(openSessions(chances.state).filter(({ card }) => card.agreement));
    return open && { ...person(chances), id: open.session.id, cardId: open.card.id, text: title(chances) };
  },
  SCENARIO_NEXT: ({ state, draw }) => {
    // Moving on needs answers from both people to the current card.
    const open = draw.one(openSessions(state).filter(({ answers }) => answers.me && answers.partner));
    return open && { id: open.session.id, cardId: open.card.id };
  },
  SCENARIO_ANSWER: (chances) => {
    const { state, draw } = chances;
    const waiting = openSessions(state).filter(({ answers }) => !answers[state.activePerson]);
    // Mostly takes the first session that waits for the active person, so that one session gets
    // carried through instead of all advancing a little.
    const open = draw.chance(0.7) ? waiting[0] : draw.one(waiting);
    if (!open) return undefined;
    const text = draw.chance(0.03) ? skippedAnswer : answer(chances, open.card, open.session);
    // Taken from the state as it is now, so the answer refers to the proposal this person can see.
    // Undefined when there is none.
    const proposalRevision = open.session.agreementProposal?.revision;
    return { ...person(chances), id: open.session.id, cardId: open.card.id, answer: text, proposalRevision };
  },
  SCENARIO_SKIP: seldom((chances) => {
    const open = chances.draw.one(openSessions(chances.state));
    return open && { ...person(chances), id: open.session.id, cardId: open.card.id };
  }),
};

export const activityActions: Makers<
  (TaskAction | ActivityAction | DateSessionAction | RewardAction)['type']
> = {
  DAILY_TASK_TICK: () => ({}),
  TASK_ENSURE: ({ state, now }) => ({ day: rubyDay(state, now) }),
  TASK_COMPLETE: (chances) => {
    const { state, now } = chances;
    const day = rubyDay(state, now);
    const gameId = dailyTaskMaterialIds(taskForDay(day) ?? dailyTaskCatalog[0])[0];
    // Yields nothing until dailyTasks has an entry for the day.
    return state.dailyTasks[day] && { day, gameId, answer: title(chances) };
  },
  ACTIVITY_START: () => ({ kind: 'game', id: 'draw', title: 'Рисунок' }),
  GAME_COMPLETE: ({ draw }) => ({
    id: draw.one(['draw', 'question', 'alive', 'match']) ?? '',
    rewardOnly: draw.chance(0.3),
  }),
  PRACTICE_COMPLETE: () => ({ id: 'calm-after-conflict' }),
  RUBY_VISIT: () => ({ utcOffsetMinutes: 180 }),
  HEART_TICK: () => ({}),
  DATE_SESSION_START: (chances) => {
    const id = date(chances);
    // The last session in the list with the same material, so a repeated date points back to its
    // predecessor. Undefined the first time.
    const previousId = chances.state.dateSessions.findLast(({ materialId }) => materialId === id)?.id;
    return { id: chances.draw.id(), materialId: id, previousId };
  },
  DATE_SESSION_FINISH: idAmong(({ dateSessions }) => dateSessions.filter(({ endedAt }) => !endedAt)),
};
