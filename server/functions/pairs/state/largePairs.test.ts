/*
 * Drives the server functions through people who send actions and calls, with far more data in a
 * pair than daily use brings. Tests share one opened server and separate their data by making new
 * people or pairs. Bulky data goes in through `trial_state` or a run of actions, and most tests
 * then continue at a second server that has to load the pair from the database. Limits lowered in
 * `pairLimits` are shared by the module, so those tests put them back in `finally`.
 */
import { AI_CONSENT_VERSION } from '@/domain/ai/aiConsent';
import { dayStamp } from '@/domain/base/localTime';
import { catalogueMaterials, guessCollections, materialCards } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import type { TableGame } from '@/domain/records/games';
import type { Database } from '@/server/functions/services';
import { type Functions, openFunctions, type Person } from '@/server/testing/openFunctions';
import type { StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';
import { pairLimits } from './pairSize';

/** Whatever a pair has collected in years, or somebody has put there by the thousand, both can open it and go on. */

let functions: Functions;
beforeAll(async () => {
  functions = await openFunctions();
});
afterAll(() => functions.close());

const DAY = 86_400_000;
/**
 * Ten days past the 30 after which `gameSummaries.ts` reduces an ended game to a summary, so games
 * closed at this time come without details unless a request names them.
 */
const longAgo = Date.now() - 40 * DAY;

/** The same people at a server that remembers nothing yet, and how many questions it has asked the database. */
function atAnotherServer(people: Person[]) {
  // `memoryOf` keys its memories by the database object, so a spread copy starts with an empty one
  // while the stored rows stay the same. Only calls through the replaced `query` are counted.
  const { database, services, personOf } = functions;
  let count = 0;
  const query: Database['query'] = (sql, values) => {
    count += 1;
    return database.query(sql, values);
  };
  const own = { database: { ...database, query }, settings: { ...services.settings, aiSelections: true } };
  return { people: people.map(({ id }) => personOf(id, own)) as [Person, Person], asked: () => count };
}

/**
 * Sends the actions strictly one after another, since later ones build on earlier ones. After a
 * rejection the rest are not sent.
 */
const act = (person: Person, actions: object[]) =>
  actions.reduce<Promise<unknown>>(
    (last, action) => last.then(() => person.send(action as StoreAction)),
    Promise.resolve(),
  );

test('what somebody has told at length while they were alone can be read once a partner is there', async () => {
  const [anna, boris] = [await functions.come('Анна'), await functions.come('Борис')];
  // Each text has 11 * 270 = 2970 characters. Quotes and line breaks are escaped in JSON, which
  // makes 17 * 270 = 4590, so three answers pass the 8000 from which a field counts as long.
  const answers = [0, 1, 2].map(() => ({ choices: [], text: '"Да"\n"нет"\n'.repeat(270) }));
  await anna.send({ type: 'MY_NUANCES_SAVE', person: 'me', revision: 'r', answers });
  await boris.call('invite_accept', await anna.call('invite_create'));
  // Reads at the server that took the answers and at one that has to fetch them, for both
  // partners.
  for (const person of [anna, boris, ...atAnotherServer([anna, boris]).people]) {
    expect((await person.state()).personalNuances.me?.answers).toMatchObject(
      answers.map(() => ({ choices: [] })),
    );
  }
});

const question = catalogueMaterials.find(
  ({ cards, interaction }) => !cards && !interaction,
) as IndexedMaterial;

/** One asks a question, and both answer it. */
async function ask([anna, boris]: Person[], id: string, now = Date.now()) {
  const cards = materialCards(question);
  const session = { id, gameId: question.id, title: question.title, cards, index: 0, answers: {} };
  const answer = { type: 'SCENARIO_ANSWER', id, cardId: cards[0]?.id, answer: 'Чай', now };
  // The question has to be there before an answer can refer to its session, and the partner
  // answers only after the first answer is in.
  await act(anna as Person, [
    { type: 'QUESTION_SEND', session: { ...session, createdAt: now, activityKind: 'question' }, now },
    { ...answer, person: 'me' },
  ]);
  await act(boris as Person, [{ ...answer, person: 'partner' }]);
}

test('a search that finds the questions of years leaves room for another question', async () => {
  const pair = await functions.newPair();
  for (let place = 0; place < 10; place += 1) await ask(pair, `old ${place}`, longAgo + place);
  const { messages } = await pair[0].state();
  // The 700 messages come after the questions in the list, and a state is read with at most 600 of
  // the newest, so the questions are left for the search to find.
  const talk = Array.from({ length: 700 }, (_, place) =>
    chatMessage({ id: `m${place}`, createdAt: longAgo }),
  );
  await pair[0].call('trial_state', { state: { messages: [...messages, ...talk] } });
  for (const [place, person] of (['me', 'partner'] as const).entries()) {
    await pair[place]?.send({ type: 'CHAT_READ', person });
  }
  const usual = pairLimits.kept;
  try {
    // Low enough that ten old questions would matter if they counted. The search makes this server
    // hold them, but `keptBesides` filters what it holds by `isReadAlways`, and these are 40 days
    // old.
    pairLimits.kept = 5000;
    const { people } = atAnotherServer(pair);
    const query = question.title.toLowerCase().slice(0, 9);
    expect((await people[0].call('state', { chatScope: { query } })).state.chatPage.ids).toHaveLength(10);
    await ask(people, 'new');
    // A pinned message counts towards `kept`, so this has to pass the same check.
    await people[0].send({ type: 'MESSAGE_PIN', id: 'm1' });
  } finally {
    pairLimits.kept = usual;
  }
});

test('a full pair still takes words, though they earn something', async () => {
  const [anna] = await functions.newPair();
  // Even without the day stamps, 400 such keys take over 9000 characters of JSON, more than the
  // limit below. `sizeFor` skips `rewardCounts`, so they don't count.
  const days = Array.from({ length: 400 }, (_, day) => `pair:activity-day:${dayStamp(longAgo - day * DAY)}`);
  const { rewardCounts } = await anna.state();
  const counts = { ...rewardCounts, ...Object.fromEntries(days.map((day) => [day, 1])) };
  const notes = [{ id: 'n', title: 'Длинная', color: '', text: 'а'.repeat(9000) }];
  await anna.call('trial_state', { state: { notes, rewardCounts: counts } });
  const usual = pairLimits.pair;
  try {
    // The first note alone fills this. A second one makes the pair larger and is refused, while
    // the message adds only to the dialogue and the rewards.
    pairLimits.pair = 9000;
    await expect(
      anna.send({ type: 'NOTE_SAVE', note: { ...notes[0], id: 'more' } } as StoreAction),
    ).rejects.toThrow('PAIR_FULL');
    const { state } = await anna.send({ type: 'MESSAGE', message: chatMessage({ text: 'Доброе утро' }) });
    expect(Object.keys(state.rewardCounts).length).toBeGreaterThan(Object.keys(counts).length);
  } finally {
    pairLimits.pair = usual;
  }
});

test('two games of different kinds with the same id open when both have ended long ago', async () => {
  const pair = await functions.newPair();
  const collectionId = guessCollections.find(({ adult }) => !adult)?.id;
  const game = { id: 'one', mode: 'one-device', now: longAgo };
  // The ids are shared across the two kinds, and the kinds start in opposite order for `one` and
  // `two`, so a mix-up by id shows whichever came first.
  await act(pair[0], [
    { type: 'GUESS_START', collectionId, ...game },
    { type: 'GUESS_CLOSE', ...game },
    { type: 'TABLE_GAME_START', gameId: 'alias', ...game },
    { type: 'TABLE_GAME_CLOSE', ...game },
    { type: 'TABLE_GAME_START', gameId: 'tic-tac-toe', ...game, id: 'two' },
    { type: 'TABLE_GAME_CLOSE', ...game, id: 'two' },
    { type: 'GUESS_START', collectionId, ...game, id: 'two' },
    { type: 'GUESS_CLOSE', ...game, id: 'two' },
  ]);
  const { people } = atAnotherServer(pair);
  const { state } = await people[0].call('state', { gameSessionIds: ['one', 'two'] });
  // A summary would have no situations, so ten in each prove that the named games came whole.
  expect(state.guessGames.map(({ situations }: { situations: [] }) => situations.length)).toEqual([10, 10]);
  expect(state.tableGames).toMatchObject([{ alias: { turn: 0 } }, { tic: { turn: 'X' } }]);
  expect(state.tableGames[0]).not.toHaveProperty('situations');
});

/** Matches of tic-tac-toe, each closed after its first round. */
const matches = (count: number): TableGame[] =>
  Array.from({ length: count }, (_, place) => ({
    id: `g${place}`,
    gameId: 'tic-tac-toe',
    title: 'Крестики-нолики',
    mode: 'two-devices',
    owner: 'me',
    participants: ['me', 'partner'],
    status: 'closed',
    round: 0,
    revision: 5,
    createdAt: longAgo,
    updatedAt: longAgo,
    rematchBy: [],
    ticHistory: [{ round: 0, tic: {} as NonNullable<TableGame['tic']>, awardedPoints: {}, at: longAgo }],
  }));

test('thousands of games can end in the same month', async () => {
  const pair = await functions.newPair();
  await pair[0].call('trial_state', { state: { tableGames: matches(13_200) } });
  // Asks for the last game by id. Its `ticHistory` is there only if it isn't a summary.
  const { state } = await atAnotherServer(pair).people[1].call('state', { gameSessionIds: ['g13199'] });
  expect(state.tableGames.at(-1).ticHistory).toHaveLength(1);
});

test('the old games of a pair are not read one by one', async () => {
  const pair = await functions.newPair();
  await pair[0].call('trial_state', { state: { tableGames: matches(200) } });
  // Counting starts here, after the games are stored.
  const { people, asked } = atAnotherServer(pair);
  // The first thing that is paid once a day: it asks what the two have been paid for today.
  await people[0].send({ type: 'PRACTICE_COMPLETE', id: 'calm-after-conflict' });
  const sources = { chat: true, moments: true, notes: true, wishes: true };
  const preferences = { enabled: true, consentVersion: AI_CONSENT_VERSION, sources };
  for (const [place, person] of (['me', 'partner'] as const).entries()) {
    await people[place]?.send({ type: 'AI_PREFERENCES', person, preferences });
  }
  await people[0].call('ai_generate', { requestId: 'r' });
  // One query for each of the 200 games would already be twice this bound.
  expect(asked()).toBeLessThan(100);
});
