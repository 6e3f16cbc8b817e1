/*
 * Checks that texts about adult subjects stay unreadable for a partner who has 18+ switched off,
 * wherever they might turn up: messages, quotes, notices, pins, saved moments and plans. The tests
 * play actions through the reducer as one person, then read the resulting state as the other. Most
 * of them first show that the secret can be read by somebody, so that its absence afterwards
 * proves something. The last test turns to the age of the pair and expects each adult activity to
 * be refused when one of them is a minor.
 */
import { readablePlan } from '@/domain/activities/adultSubjects';
import { dateInterestId, dateInterestText } from '@/domain/activities/dateInterest';
import { catalogueMaterials, materialAdult, materialCards } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import type { SharedEvent } from '@/domain/records/calendar';
import type { TableGame } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import type { AgeClass } from '@/domain/records/preferences';
import { momentOccasion } from '@/domain/space/moments';
import { readableMoments } from '@/domain/space/readableMoments';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/reducer';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { quoteMessage } from './messageQuotes';
import { chatPins } from './pins';
import { shortNotice } from './shortNotices';
import { visibleChatMessages } from './visibleMessages';

/**
 * Picks the first adult entry that fits. The tests rely on the catalogue having one of each kind,
 * as the cast hides a missing result from the type checker.
 */
const adult = (fits: (material: IndexedMaterial) => boolean) =>
  catalogueMaterials.find((material) => materialAdult(material) && fits(material)) as IndexedMaterial;
const question = adult(({ format, interaction, date }) => format === 'text' && !interaction && !date);
/**
 * In a one-way activity one person writes to the other. What `me` answers here is meant for the
 * partner, unlike an answer to the question above.
 */
const alone = adult(({ format, interaction }) => format === 'text' && interaction === 'one-way');
const date = adult((material) => material.date === true);
const ANSWER = 'Шёпотом на ухо';
const WORDS = 'Я сейчас в твоей рубашке';
const PLAN = 'Вечер при свечах';

/**
 * Changes whose phone the state stands for; the records stay the same.
 */
const as = (person: Person, state: PairState): PairState => ({ ...state, activePerson: person });
const ages = (partner: AgeClass) => ({ me: 'adult' as const, partner });

const start = ({ id, title, interaction, ...rest }: IndexedMaterial): StoreAction => ({
  type: 'SCENARIO_START',
  session: {
    id,
    gameId: id,
    title,
    interaction,
    activityKind: 'question',
    createdAt: 1,
    index: 0,
    answers: {},
    cards: materialCards({ id, title, interaction, ...rest }),
  },
});
/**
 * Answers the first card of the material. The session was started under the material's own id, so
 * that id finds it again.
 */
const answer = ({ id, ...material }: IndexedMaterial, person: Person, words = ANSWER): StoreAction => {
  const cardId = materialCards({ id, ...material })[0]?.id ?? '';
  return { type: 'SCENARIO_ANSWER', id, cardId, person, answer: words };
};
/**
 * Plays the actions in order as `person`, and the returned state remains in that person's hands.
 */
const run = (state: PairState, person: Person, ...actions: StoreAction[]) =>
  actions.reduce(reducer, as(person, state));

/**
 * The title says nothing improper. What makes the plan one for adults is the activity, which
 * points to the adult date.
 */
const plan = (id: string, isoDate: string): StoreAction => ({
  type: 'EVENT_SAVE',
  event: { id, title: PLAN, date: '', isoDate, activity: { kind: 'date', id: date.id } },
});

/** The state after "me" has done everything by which a text for adults can get to the partner. */
function pastOfAdults(): PairState {
  // Saving `moved` twice under one id shifts the plan by a day. The invitation and the message of
  // interest both carry the title of the date.
  let state = run(
    pairState({ profileAges: ages('adult') }),
    'me',
    start(question),
    answer(question, 'me'),
    start(alone),
    answer(alone, 'me', WORDS),
    { type: 'INVITE', title: date.title, dateId: date.id },
    plan('moved', '2031-05-01'),
    plan('moved', '2031-05-02'),
    {
      type: 'MESSAGE',
      message: chatMessage({ id: dateInterestId(date.id, '1'), text: dateInterestText(date.title) }),
    },
  );
  state = run(state, 'partner', answer(question, 'partner'));
  state = run(state, 'me', {
    type: 'MOMENT_SAVE',
    source: { kind: 'question', id: question.id },
    photos: [],
  });
  // The loop walks the list as it was before the first reply, while `state` moves on with each
  // round. Every earlier message thus gets a quoting reply and a pin, and the replies aren't
  // quoted in turn.
  for (const message of state.messages) {
    const replyTo = quoteMessage(state, message);
    const reply = chatMessage({ id: `to ${message.id}`, text: 'Смотри', replyTo });
    state = run(state, 'me', { type: 'MESSAGE', message: reply }, { type: 'MESSAGE_PIN', id: message.id });
  }
  return state;
}

test('who has 18+ switched off reads nothing of it, wherever it stands, but what was written to them', () => {
  const state = pastOfAdults();
  // Joins everything that the reader can come across into one string, so that a single search
  // covers all the places.
  const everywhere = (reader: PairState) => {
    const shown = visibleChatMessages(reader);
    return JSON.stringify([
      shown.map(({ text, notificationText, replyTo, questionAnswer, invitation }) => [
        [text, notificationText, replyTo?.text, questionAnswer, invitation],
      ]),
      shown.filter(({ from }) => from === 'system').map((message) => shortNotice(reader, message)),
      chatPins(reader),
      readableMoments(reader),
    ]);
  };
  const secrets = [ANSWER, question.prompt, date.title, PLAN];
  const open = everywhere(as('partner', state));
  // The secret is escaped in the same way as the big string, without its outer quotes. A prompt
  // with a quotation mark would otherwise not be found, and the opposite check below would pass
  // for the wrong reason.
  for (const secret of secrets) expect(open).toContain(JSON.stringify(secret).slice(1, -1));

  const off = run(state, 'partner', { type: 'SPARK_ADULT', person: 'partner', choice: 'blocked' });
  const closed = everywhere(off);
  for (const secret of secrets) expect(closed).not.toContain(JSON.stringify(secret).slice(1, -1));
  expect(closed).toContain(HIDDEN_SUBJECT);
  // A search must not find a hidden answer either, since a hit would confirm its words.
  expect(visibleChatMessages(off, ANSWER)).toEqual([]);
  // These words were written to the partner personally, so they stay readable, both in their own
  // message and in the reply that quotes it.
  expect(visibleChatMessages(off, WORDS)).toMatchObject([{ text: WORDS }]);
  expect(visibleChatMessages(off).filter(({ replyTo }) => replyTo?.text === WORDS)).toHaveLength(1);
  // Messages are masked and not left out: the partner has as many as before.
  expect(visibleChatMessages(off)).toHaveLength(visibleChatMessages(as('partner', state)).length);
});

test('who has 18+ switched off sees no word and no photo of a game on the phone of the other one', () => {
  const id = 'game';
  const source = { kind: 'game', id } as const;
  const photos = [{ id: 'photo', uri: 'https://example.com/1.jpg' }];
  // Holds just the few fields that this test needs, hence the cast by way of `unknown`.
  const game = { id, gameId: 'wish-cards-dark-1', status: 'closed', wish: { completed: true } };
  const played = pairState({
    profileAges: ages('adult'),
    tableGames: [game as unknown as TableGame],
  });
  const saved = run(played, 'me', { type: 'MOMENT_SAVE', source, answer: ANSWER, photos });
  const seen = (state: PairState) =>
    JSON.stringify([
      visibleChatMessages(state),
      readableMoments(state),
      state.savedMoments.map((moment) => momentOccasion(state, moment)),
    ]);
  // The server keeps the game from him.
  const his = { ...as('partner', saved), tableGames: [] };
  expect(seen(his)).toContain(ANSWER);
  // With the list of games empty, the name of the occasion has to come from what was saved with
  // the moment. The same must suffice to recognise it as adult once 18+ is off.
  expect(seen(his)).toContain('Искушение');
  const off = run(his, 'partner', { type: 'SPARK_ADULT', person: 'partner', choice: 'blocked' });
  expect(seen(off)).not.toContain(ANSWER);
  expect(seen(off)).not.toContain('1.jpg');
});

test('a plan for adults says nothing to who has 18+ switched off, also once it is cancelled', () => {
  const blocked = { me: 'ask', partner: 'blocked' } as const;
  const state = pairState({
    profileAges: ages('adult'),
    activitySpark: { adult: blocked, recent: { me: [], partner: [] } },
  });
  const planned = run(state, 'me', plan('p', '2031-05-01'));
  const [event] = planned.sharedEvents as [SharedEvent];
  // A reader who may see it gets the event object itself, not a copy. For the other one the title
  // is replaced, but the day remains, so that the evening is still known to be taken.
  expect(readablePlan(planned, event, true)).toBe(event);
  expect(readablePlan(planned, event, false)).toMatchObject({
    title: HIDDEN_SUBJECT,
    isoDate: '2031-05-01',
  });
  const cancelled = run(planned, 'me', { type: 'EVENT_DELETE', id: 'p' });
  expect(
    visibleChatMessages(as('partner', cancelled))
      .map(({ text }) => text)
      .join(),
  ).toContain(HIDDEN_SUBJECT);
  // This looks at the stored messages and not at those shown: the title must not be in the data
  // that reaches the partner's phone.
  expect(JSON.stringify(cancelled.messages)).not.toContain(PLAN);

  // A phone also gets the messages with the partner's reminders, but doesn't show them.
  const reminded = run(planned, 'me', { type: 'EVENT_PREVIEW', id: 'p' });
  expect(visibleChatMessages(as('partner', reminded))).toEqual([]);
});

test('what it was about stays unsaid once the plan is deleted and the quoted message is far above', () => {
  const blocked = { me: 'ask', partner: 'blocked' } as const;
  let state = run(
    pairState({
      profileAges: ages('adult'),
      activitySpark: { adult: blocked, recent: { me: [], partner: [] } },
    }),
    'me',
    plan('p', '2031-05-01'),
    plan('p', '2031-05-02'),
    { type: 'INVITE', title: date.title, dateId: date.id },
  );
  // The replies quote the messages while the plan still exists. It is deleted afterwards, so the
  // quotes can no longer be judged by looking up the plan.
  for (const quoted of state.messages) {
    const reply = chatMessage({
      from: 'partner',
      id: `to ${quoted.id}`,
      replyTo: quoteMessage(state, quoted),
    });
    state = run(state, 'partner', { type: 'MESSAGE', message: reply });
  }
  state = run(state, 'me', { type: 'EVENT_DELETE', id: 'p' });
  const read = (person: Person) => {
    const shown = visibleChatMessages(as(person, state));
    const replies = state.messages.filter(({ replyTo }) => replyTo);
    // With only the replies in the list, the quoted messages can't be looked up either. Each quote
    // has to show by itself that it is about something for adults.
    const far = visibleChatMessages({ ...as(person, state), messages: replies });
    return JSON.stringify([...shown, ...far].map(({ text, replyTo }) => [text, replyTo?.text]));
  };
  for (const secret of [PLAN, date.title]) {
    // The planner goes on reading both texts, which shows that they are still there and that the
    // hiding depends on the reader.
    expect(read('me')).toContain(secret);
    expect(read('partner')).not.toContain(secret);
  }
});

test('nothing for adults begins with a minor, whichever of the two begins it', () => {
  // Consent is given in full wherever an action asks for it, so that a refusal can't be put down
  // to its absence.
  const common = { now: 5, adultConsent: true };
  const begin: StoreAction[] = [
    start(question),
    start(alone),
    { type: 'TABLE_GAME_START', id: 't', gameId: 'truth-or-dare', mode: 'two-devices', ...common },
    {
      type: 'TABLE_GAME_START',
      id: 'w',
      gameId: 'wish-cards-dark-1',
      mode: 'one-device',
      localConsent: true,
      ...common,
    },
    { type: 'GUESS_START', id: 'g', collectionId: 'guess-hot', mode: 'two-devices', ...common },
    { type: 'DATE_SESSION_START', id: 'd', materialId: date.id },
  ];
  for (const action of begin) {
    const grown = pairState({ profileAges: ages('adult') });
    // The same action must change the state of two adults, or the refusal below would prove
    // nothing. The type stands beside the result so that a failure names the action.
    expect([action.type, reducer(grown, action) === grown]).toEqual([action.type, false]);
    const young = pairState({ profileAges: ages('minor') });
    for (const person of ['me', 'partner'] as const) {
      // The partner is the minor throughout. Starting as either person shows that the adult can't
      // begin it for the two of them. The comparison needs this very object, as `as` makes a new
      // one on each call.
      const before = as(person, young);
      expect([action.type, reducer(before, action) === before]).toEqual([action.type, true]);
    }
  }
});
