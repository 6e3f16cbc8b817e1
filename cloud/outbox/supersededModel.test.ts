import type { PairState } from '@/domain/records/pairState';
import { momentContent } from '@/domain/space/moments';
import type { StoreAction } from '@/store/actions';
import { forwardMessage } from '@/store/dialogue/messageQuotes';
import { answerMoment } from '@/store/sessions/answerSession';
import { messageOfStep } from '@/store/sessions/stepEvents';
import { answerBehind } from '@/store/sessions/takenBack';
import { type Draw, drawFrom } from '@/store/testing/chances';
import { pairState } from '@/store/testing/pairState';
import { type LiveType, possibleAction } from '@/store/testing/possibleActions';
import { run } from '@/store/testing/run';
import { wishCardId } from '@/store/wishes/wishReducer';
import { asSent } from './asSent';
import { nextItem, type OutboxItem } from './outboxItems';
import { settleSuperseded } from './superseded';

/** `OUTBOX_LIVES=5000 npx jest supersededModel` goes through more. */
const LIVES = Number(process.env.OUTBOX_LIVES ?? 300);

const begin = Date.UTC(2026, 2, 1, 12);
const types: LiveType[] = [
  'MESSAGE',
  'MOMENTS_CAPTURE',
  'MOMENT_SAVE',
  'MOMENT_ANSWER',
  'MOMENT_FROM_MESSAGE',
  'MEMORY_CAPTION',
  'WISH_SAVE',
  'WISH_TOGGLE',
  'NOTE_SAVE',
];

const question = (id: string, interaction?: 'one-way') => ({
  type: 'SCENARIO_START',
  session: {
    ...{ id, gameId: id, title: 'Вопрос', createdAt: begin, interaction },
    ...{ activityKind: 'question', cards: [{ id: 'card', prompt: 'Кофе или чай?' }] },
  },
});

/** An answer is given, deleted with its card, or reworded. Then it begins with the earlier words. */
function nextAnswer(state: PairState, draw: Draw, now: number): object | undefined {
  const session = draw.one(state.scenarioSessions);
  const [card] = session?.cards ?? [];
  if (!session || !card) return undefined;
  const told = state.messages.find(({ id }) => id === messageOfStep({ session, card }));
  if (told && draw.chance(0.5))
    return { type: 'MESSAGE_DELETE', id: told.id, now, ...withdrawn(state, told) };
  const place = { id: session.id, cardId: 'card', person: 'me' } as const;
  const given = session.answers.card?.me;
  const change = given !== undefined && { change: true, givenAt: answerMoment(session, 'card', 'me') };
  return { type: 'SCENARIO_ANSWER', ...place, ...change, answer: `${given ?? ''}${draw.id()}`, now };
}

/** The answer that goes with a message. */
function withdrawn(state: PairState, { id }: { id: string }): object | undefined {
  const message = state.messages.find((each) => each.id === id);
  const given = message && answerBehind(state, message);
  if (!given) return undefined;
  const { session, card, person } = given;
  const givenAt = answerMoment(session, card.id, person);
  return { withdraws: { id: session.id, cardId: card.id, person, givenAt } };
}

/** Photos, moments, wishes, notes and answers are made, passed on and deleted. */
function nextAction(state: PairState, draw: Draw, now: number): object | undefined {
  const { messages, memories, savedMoments, wishes, notes } = state;
  if (draw.chance(0.2)) return nextAnswer(state, draw, now);
  const passedOn = draw.chance(0.2) && draw.one(messages);
  if (passedOn) {
    const message = forwardMessage(state, passedOn, state.activePerson, draw.id(), '12:00');
    return { type: 'MESSAGE', message, now };
  }
  if (draw.chance(0.6)) {
    const action = possibleAction(draw.one(types) as LiveType, { state, draw, now });
    // No screen offers to save what is no moment yet.
    return action?.type === 'MOMENT_SAVE' && !momentContent(state, action.source) ? undefined : action;
  }
  const deletions = { MESSAGE_DELETE: messages, MEMORY_DELETE: memories, MOMENT_DELETE: savedMoments };
  const all = { ...deletions, WISH_DELETE: wishes, NOTE_DELETE: notes };
  const [type, records] = draw.one(Object.entries(all)) ?? [];
  const record = draw.one<{ id: string }>(records ?? []);
  return record && { type, id: record.id, now, ...withdrawn(state, record) };
}

/** Sorted by id, since a record with a photo may arrive after the next one. */
const inOrder = <Each extends { id: string }>(records: Each[]) =>
  [...records].sort((a, b) => a.id.localeCompare(b.id));

/**
 * What is compared of a state. The cards of notes and of deleted wishes are left out, and so are deleted photos of
 * moments: they may stay in the dialogue of a pair with a connection, and are never sent without one.
 *
 * @param photos all that came with moments
 */
function kept(
  { messages, memories, savedMoments, wishes, notes, scenarioSessions }: PairState,
  photos: ReadonlySet<string>,
) {
  const ids = new Set(memories.map(({ id }) => id));
  const cards = new Set(wishes.map(({ id }) => wishCardId(id)));
  const shown = messages.filter(({ id, momentId = '' }) =>
    photos.has(id) ? ids.has(momentId) : !id.startsWith('shared-') || cards.has(id),
  );
  return {
    messages: inOrder(shown).map(({ id, momentId }) => [id, momentId]),
    memories: inOrder(memories).map(({ id, title, uri }) => [id, title, uri]),
    moments: inOrder(savedMoments).map(({ id, title, cover, answers, mediaIds }) => {
      return { id, title, cover, answers, photos: mediaIds.filter((photo) => ids.has(photo)) };
    }),
    wishes: inOrder(wishes).map(({ id, done }) => [id, done]),
    notes: inOrder(notes).map(({ id, title, text, visibility }) => [id, title, text, visibility]),
    answers: scenarioSessions.map(({ id, answers }) => [id, answers]),
  };
}

const asked = run(pairState(), question('both'), question('alone', 'one-way'));

/** Whether a photo has to be uploaded. One that is passed on (`momentId`) is on the server already. */
const bringsPhoto = (action: StoreAction) =>
  /^(?!.*"momentId").*"(?:uri|imageUri)"/.test(JSON.stringify(action));

/** The items as they are sent. Photos take their time, and whatever may goes past them. */
function* sending(items: readonly OutboxItem[], draw: Draw) {
  const uploads = items.filter(({ action }) => bringsPhoto(action) && draw.chance(0.5));
  for (let queue = items; queue.length > 0; ) {
    const item = nextItem(queue, (each) => uploads.includes(each));
    if (item) {
      yield { ...item, action: asSent(item.action, queue.slice(queue.indexOf(item) + 1)) };
      queue = queue.filter((each) => each !== item);
    } else uploads.shift();
  }
}

/** What somebody does, of which the last part waits for a connection. */
function live(life: number) {
  const draw = drawFrom(`life ${life}`);
  let state = asked;
  const actions: StoreAction[] = [];
  for (let step = 0; step < 30; step += 1) {
    const action = nextAction(state, draw, begin + step * 1000);
    const next = action ? run(state, action) : state;
    if (next !== state) actions.push(action as StoreAction);
    state = next;
  }
  // The actions before `begun` were sent. The next one may have been tried, and the phone doesn't know its `fate`.
  const begun = draw.whole(actions.length);
  const fate = draw.one(['untried', 'has arrived', 'arrives late', 'is lost']);
  const items = actions.slice(begun).map((action, place) => {
    return { id: `${place}`, place, action, tried: place === 0 && fate !== 'untried' };
  });
  const tried = items.slice(0, 1);
  const settled = settleSuperseded(items);
  const { left } = settled ?? { left: items };
  const requests = [
    ...(fate === 'has arrived' ? tried : []),
    ...sending(left, draw),
    ...(fate === 'arrives late' ? tried : []),
  ];
  // The server takes each id once.
  const taken = requests.filter(({ id }, place) => requests.findIndex((each) => each.id === id) === place);
  const known = run(asked, ...actions.slice(0, begun));
  const photos = new Set(
    actions.flatMap((each) =>
      each.type === 'MOMENTS_CAPTURE' || each.type === 'MOMENT_SAVE' ? each.photos.map(({ id }) => id) : [],
    ),
  );
  return { draw, fate, state, known, photos, arriving: taken.map(({ action }) => action) };
}

test('what is made and deleted without a connection comes to the same as with one', () => {
  for (let life = 0; life < LIVES; life += 1) {
    const { fate, state, known, photos, arriving } = live(life);
    const arrived = kept(run(known, ...arriving), photos);
    expect({ life, fate, ...arrived }).toEqual({ life, fate, ...kept(state, photos) });
  }
});

test('what somebody has answered on another phone meanwhile stays beside it', () => {
  for (let life = 0; life < LIVES; life += 1) {
    const { draw, state, known, arriving } = live(life);
    const session = draw.one(known.scenarioSessions.filter(({ answers }) => !answers.card?.me));
    if (!session) continue;
    const now = begin + draw.whole(30) * 1000 + 500;
    const other = {
      type: 'SCENARIO_ANSWER',
      id: session.id,
      cardId: 'card',
      person: 'me',
      answer: 'other',
      now,
    };
    const answersIn = ({ scenarioSessions }: PairState) =>
      scenarioSessions.flatMap(({ answers }) => answers.card?.me ?? []).sort();
    expect([life, ...answersIn(run(known, other, ...arriving))]).toEqual([
      life,
      ...[...answersIn(state), 'other'].sort(),
    ]);
  }
});

test('what was taken back never opens, and the answer that the partner has given meanwhile stays', () => {
  const place = { id: 'both', cardId: 'card', person: 'partner' };
  const his = { type: 'SCENARIO_ANSWER', ...place, answer: 'his', now: begin };
  const as = (person: string) => ({ type: 'PERSON', person });
  const stepIn = ({ scenarioSessions }: PairState) =>
    scenarioSessions.find(({ id }) => id === place.id)?.answers.card;
  for (let life = 0; life < LIVES; life += 1) {
    const { fate, state, known, arriving } = live(life);
    // If the server has her answer already, the partner may read it as soon as he answers.
    const isThere = fate === 'has arrived' && arriving[0]?.type === 'SCENARIO_ANSWER';
    if (isThere || stepIn(known)) continue;
    const end = run(known, as('partner'), his, as('me'), ...arriving);
    const { me: opened = '', partner } = stepIn(end) ?? {};
    const isLeft = Boolean(stepIn(state)?.me?.startsWith(opened));
    const isTold = end.messages.some(({ scenarioSessionId }) => scenarioSessionId === place.id);
    expect({ life, fate, partner, isTold, isTakenBack: opened !== '' && !isLeft }).toEqual({
      ...{ life, fate, partner: 'his', isTold: true, isTakenBack: false },
    });
  }
});

/** Either her three answers in «Мои тонкости», or the question whose card she deletes. */
type Turn = string[] | 'support' | 'avoid' | 'together';

const fillIn = (person: string, texts: string[], fields: object = {}) => {
  const answers = texts.map((text) => ({ choices: [], text }));
  return { type: 'MY_NUANCES_SAVE', person, revision: texts.join(), answers, now: begin, ...fields };
};

function nuancesAction(state: PairState, turn: Turn): object {
  if (Array.isArray(turn)) return fillIn('me', turn, { before: state.personalNuances.me?.answers });
  const id = `scenario:my-nuances:${turn}:${turn}`;
  return { type: 'MESSAGE_DELETE', id, now: begin, ...withdrawn(state, { id }) };
}

const filledIn = ['Чай', 'Шум', 'Спать'];
const reworded = ['Чай', 'Советы', 'Спать'];

test.each<[string, Turn[], Turn[], string[]]>([
  ['one', [], [filledIn, 'avoid'], ['Чай', '', 'Спать']],
  ['two', [], [filledIn, 'avoid', 'together'], ['Чай', '', '']],
  ['all', [], [filledIn, 'support', 'avoid', 'together'], ['', '', '']],
  ['one that was reworded before', [], [filledIn, reworded, 'avoid'], ['Чай', '', 'Спать']],
  ['one, and given anew', [], [filledIn, 'avoid', reworded], reworded],
  // The partner answers before the rewording arrives. So both have read the earlier words, and these stay.
  ['one that the server had in other words', [filledIn], [reworded, 'avoid'], filledIn],
])('of «Мои тонкости» %s deleted in a tunnel, while the partner has answered', (_, before, since, opened) => {
  const known = before.reduce((state, turn) => run(state, nuancesAction(state, turn)), pairState());
  const items: OutboxItem[] = [];
  const shown = since.reduce((state, turn) => {
    const action = nuancesAction(state, turn) as StoreAction;
    items.push({ id: `${items.length}`, action });
    return run(state, action);
  }, known);
  const arriving = items.map(({ action }, place) => asSent(action, items.slice(place + 1)));
  const his = fillIn('partner', ['Объятия', 'Тишина', 'Гулять']);
  const turns = [{ type: 'PERSON', person: 'partner' }, his, { type: 'PERSON', person: 'me' }];
  const { scenarioSessions, personalNuances } = run(known, ...turns, ...arriving);
  const given = ['support', 'avoid', 'together'].map(
    (question) => scenarioSessions.find(({ id }) => id === `my-nuances:${question}`)?.answers[question],
  );
  expect(given.map((answer) => answer?.me ?? '')).toEqual(opened);
  expect(given.map((answer) => answer?.partner)).toEqual(['Объятия', 'Тишина', 'Гулять']);
  expect(personalNuances.me?.answers.map(({ text }) => text)).toEqual(opened);

  // Where he hasn't answered yet, he finds the cards that she sees.
  const cardsIn = ({ messages }: PairState) => messages.map(({ id }) => id);
  expect(cardsIn(run(known, ...arriving)).sort()).toEqual(cardsIn(shown).sort());
});
