import { join } from 'node:path';
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { PairState, Person as Slot } from '@/domain/records/pairState';
import { planChange, readPair, storeChange } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import type { Services, Statement } from '@/server/functions/services';
import { type OpenDatabase, openDatabase } from '@/server/local/database';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { drawFrom } from '@/store/testing/chances';
import { chatMessage } from '@/store/testing/pairState';
import { leavePair } from './leaving';
import { ensurePair, joinPair } from './membership';
import { isClosed, pastsOf, pastsOfTwo } from './pasts';

/** Whatever the order in which people come and go, delete and return: a plain model says who sees what. */

/** `MOVES=2000 SEED=x npx jest pasts` tries longer, and others. */
const MOVES = Number(process.env.MOVES ?? 90);
jest.setTimeout(240_000 + MOVES * 500);
/** Nobody may try more codes than that within a few minutes. */
const MOST_VISITS = 20;

let server: TestServer;
let database: OpenDatabase | undefined;
beforeAll(async () => {
  server = await startTestServer();
});
afterEach(() => database?.close());
afterAll(() => server.close());

const kinds = [
  'note',
  'plan',
  'wish',
  'moment',
  'game',
  'favourite',
  'captured',
  'sent photo',
  'secret date',
] as const;

/** Something that was made, or sent. */
type Thing = {
  kind: (typeof kinds)[number];
  title: string;
  owner: Person;
  isPrivate?: boolean;
};
/** What two people have together, or one has alone. */
type Place = {
  people: Person[];
  /** Only one of the two has said something there. */
  speaker?: Person;
  /** Of the pair in which it lies, as long as somebody is there or has left it. */
  pairId?: string;
  /** Of the pair in which it lies: of two that are equally long, the older one comes first. */
  age: number;
  talk: string[];
  things: Thing[];
  waitsFor?: Person;
  /** What was said there isn't for the next one. */
  isClosed?: boolean;
  /** What was made there has come along to somebody. */
  holdsCopies?: boolean;
  /** Two have only met, until each of them has done something. */
  doers?: Set<Person>;
  hasWords?: boolean;
  /** For as long, whatever they do is done in a place of their own as well. Who has come from elsewhere has left one there. */
  own?: Map<Person, { place: Place; home?: Place }>;
};
type Person = {
  phone: Phone;
  tunnel: Phone;
  name: string;
  place: Place;
  visits: number;
  /** They come and go, and never say a word. */
  isSilent: boolean;
  /** All that was ever for them. */
  known: Set<string>;
};
/** Something that was written without a connection. */
type Letter = { by: Person; to: Person; text: string; pairId: string; action: StoreAction };

const hasLived = ({ people, doers, speaker }: Place) => people.length > 1 && !doers && !speaker;
let pairs = 0;
const newPair = () => {
  pairs += 1;
  return pairs;
};
const newPlace = (...people: Person[]): Place => ({ people, age: newPair(), talk: [], things: [] });

/** What is somebody's own goes along, and from where two haven't lived also what they have made. */
const goesFrom = (place: Place, person: Person) => (thing: Thing) =>
  thing.isPrivate ? thing.owner === person : !hasLived(place) && thing.kind !== 'sent photo';

function createModel() {
  let places: Place[] = [];
  const begin = (...people: Person[]) => {
    const place = newPlace(...people);
    places.push(place);
    return place;
  };
  /** The longest past with somebody, or else the longest talk of their own. */
  function homeOf(person: Person, current?: Place): Place {
    const open = places.filter((place) => place === current || place.waitsFor === person);
    const rank = (place: Place) => Number(hasLived(place)) * 1e6 + place.talk.length;
    return open.sort((one, other) => rank(other) - rank(one) || one.age - other.age)[0] ?? begin(person);
  }
  /** In place of what they had of their own there. */
  function bring(person: Person, to: Place, things: Thing[]) {
    to.things = [...to.things.filter(({ isPrivate, owner }) => !isPrivate || owner !== person), ...things];
  }
  /** With what comes along from there. */
  function move(person: Person, from: Place, to: Place) {
    const [goes, comesBack] = [goesFrom(from, person), goesFrom(to, person)];
    if (to.holdsCopies && !hasLived(to)) to.things = to.things.filter((thing) => !comesBack(thing));
    bring(person, to, from.things.filter(goes));
    from.things = from.things.filter((thing) => !goes(thing));
    Object.assign(to, { waitsFor: undefined, holdsCopies: false });
    person.place = to;
  }
  function leavePast(person: Person, to: Place) {
    if (to.waitsFor && !hasLived(to)) to.isClosed = true;
    move(person, person.place, to);
  }
  const settle = (left: Person | undefined) => {
    const { place } = left ?? {};
    const home = left && homeOf(left, place);
    if (!left || !home || home === place) return;
    leavePast(left, home);
    Object.assign(place ?? {}, { waitsFor: left });
  };
  /** Each goes on with their own. */
  function undo({ people, pairId, own = new Map(), doers, hasWords }: Place) {
    places = places.filter(({ own: each }) => each !== own);
    for (const [person, { place: alone, home }] of own) {
      const hasSpoken = hasWords && doers?.has(person);
      if (hasSpoken) Object.assign(alone, { people, speaker: person, isClosed: true });
      if (!home || hasSpoken) places.push(alone);
      person.place = alone;
      if (!home) {
        alone.pairId = pairId;
        continue;
      }
      Object.assign(alone, { age: newPair(), pairId: undefined });
      const next = hasSpoken ? homeOf(person, alone) : home;
      if (next === alone) continue;
      move(person, alone, next);
      alone.waitsFor = person;
    }
  }
  return {
    begin,
    join(host: Person, guest: Person) {
      const common = places.find(({ people }) => people.includes(host) && people.includes(guest));
      const isOpen = !common && !hasLived(host.place) && !host.place.isClosed;
      const place = common ?? begin(host, guest);
      const owner = isOpen ? host : common?.speaker;
      if (common?.speaker && common.holdsCopies) {
        common.things = common.things.filter((thing) => !goesFrom(common, common.speaker as Person)(thing));
      }
      const { age, pairId, talk, things } = isOpen ? host.place : place;
      const copy = () => ({ age, pairId, talk: [...talk], things: [...things] });
      const own = new Map<Person, { place: Place; home?: Place }>();
      if (owner) own.set(owner, { place: { people: [owner], ...copy() } });
      if (isOpen) places = places.filter((each) => each !== host.place);
      Object.assign(place, copy());
      for (const person of [host, guest]) {
        const home = person.place;
        person.place = place;
        if (home === place || (isOpen && person === host)) continue;
        const brought = home.things.filter(goesFrom(home, person));
        bring(person, place, brought);
        const { place: alone } = own.get(person) ?? { place: newPlace(person) };
        bring(person, alone, brought);
        own.set(person, { place: alone, home });
        const isNew = !hasLived(place);
        Object.assign(home, { waitsFor: person, holdsCopies: isNew });
        if (!isNew) home.things = home.things.filter((thing) => !brought.includes(thing));
      }
      place.waitsFor = undefined;
      if (common && hasLived(common)) return;
      const doers = new Set(place.speaker ? [place.speaker] : []);
      Object.assign(place, { own, doers, hasWords: doers.size > 0, speaker: undefined });
    },
    /** Does something where they are, and in their own place as well. */
    act(person: Person, change: (place: Place) => void, isForOne = false, isForNow = false) {
      const { place } = person;
      change(place);
      if (!place.doers) return;
      place.hasWords ||= isForOne;
      const alone = place.own?.get(person)?.place;
      if (alone && !isForNow) change(alone);
      place.doers.add(person);
      if (place.doers.size === 2) Object.assign(place, { doers: undefined, own: undefined });
    },
    /** A letter reaches the two for whom it is, or nobody. Tells whether it has arrived. */
    receive({ by, to, text, pairId }: Letter): boolean {
      const isHere = by.place.pairId === pairId;
      const isOpen = (each: Place) => hasLived(each) || each.waitsFor === by;
      const place = isHere ? by.place : places.find((each) => each.pairId === pairId && isOpen(each));
      if (!place?.people.includes(by)) return false;
      const companion = place.people.find((each) => each !== by);
      if (companion && companion !== to) return false;
      const say = ({ talk }: Place) => talk.push(text);
      if (!isHere) say(place);
      else this.act(by, say, true);
      place.isClosed ||= !companion;
      return true;
    },
    leave(person: Person, left: Person | undefined) {
      const { place } = person;
      if (place.doers) return undo(place);
      place.things = place.things.filter(({ kind }) => kind !== 'secret date');
      leavePast(person, homeOf(person));
      settle(left);
    },
    remove(person: Person, left: Person | undefined): void {
      const { place } = person;
      if (place.doers) {
        undo(place);
        this.remove(person, undefined);
        return;
      }
      for (const each of places)
        each.things = each.things.filter((thing) => !thing.isPrivate || thing.owner !== person);
      place.things = place.things.filter(({ kind }) => kind !== 'secret date');
      places = places.filter((each) => each.waitsFor !== person && (each !== place || left));
      settle(left);
    },
  };
}

async function act(phone: Phone, action: 'leave' | 'delete') {
  const { pairId, revision } = await phone.call('account_action_preview');
  const word = action === 'leave' ? 'покинуть' : 'удалить';
  await phone.call('account_action', { action, word, pairId, revision, requestId: crypto.randomUUID() });
}

async function seenBy({ phone }: Person) {
  const { state }: { state: PairState } = await phone.call('bootstrap');
  const things = [
    ...state.notes.map(({ title }) => `note ${title}`),
    ...state.sharedEvents.map(({ title }) => `plan ${title}`),
    ...state.wishes.map(({ title }) => `wish ${title}`),
    ...state.savedMoments.map(({ answers }) => `moment ${Object.values(answers)}`),
    ...state.customGames.map(({ title }) => `game ${title}`),
    ...state.favoriteActivities.map(({ id }) => `favourite ${id}`),
    ...state.memories.map(({ uri }) => `photo ${uri}`),
    ...state.dateSurprises.map(({ id }) => `secret date ${id}`),
  ];
  const talk = state.messages.filter(({ from }) => from !== 'system').map(({ text }) => text);
  return { talk, things: things.sort(), names: namesIn(JSON.stringify(state)) };
}

/** Whatever stands in any field, since each thing and each word has a name of its own. */
const namesIn = (text: string) => new Set(text.match(/name\d+|remote\/[\w-]+/g));

const expectedFor = (person: Person) => ({
  // A photo has no text.
  talk: person.place.talk.slice(-50).map((text) => (text.includes('remote/') ? '' : text)),
  things: person.place.things
    .filter(({ isPrivate, kind, owner }) => owner === person || !(isPrivate || kind === 'secret date'))
    .map(({ kind, title }) => `${/photo|captured/.test(kind) ? 'photo' : kind} ${title}`)
    .sort(),
});

const DAY = 86_400_000;
const materialId = catalogueMaterials.find((each) => each.date && !materialAdult(each))?.id ?? '';

/** How each kind of thing comes about. */
function making({ kind, title, isPrivate }: Thing, from: Slot): StoreAction {
  const visibility = isPrivate ? 'private' : 'shared';
  switch (kind) {
    case 'note':
      return { type: 'NOTE_SAVE', note: { id: title, title, text: title, color: '', visibility } };
    case 'plan':
      return { type: 'EVENT_SAVE', event: { id: title, title, date: '', isoDate: '2036-05-01', visibility } };
    case 'wish': {
      const wish = { id: title, title, subtitle: '', category: '', done: false };
      return { type: 'WISH_SAVE', wish };
    }
    case 'moment':
      return { type: 'MOMENT_SAVE', source: { kind: 'own', id: title }, answer: title, photos: [] };
    case 'game': {
      const game = { id: title, title, author: '', kind: 'questions', catalogKind: 'question' } as const;
      return { type: 'GAME_CREATE', game: { ...game, questions: [title] } };
    }
    case 'favourite':
      return { type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'game', id: title }, on: true };
    case 'captured':
      return { type: 'MOMENTS_CAPTURE', person: from, photos: [{ id: title, uri: title }] };
    case 'sent photo':
      return { type: 'MESSAGE', message: chatMessage({ id: title, from, text: '', imageUri: title }) };
    case 'secret date': {
      const when = { scheduledAt: Date.now() + 2 * DAY, leadMinutes: 60 } as const;
      return {
        type: 'DATE_SURPRISE_CREATE',
        id: title,
        materialId,
        preparation: '',
        timezone: 'UTC',
        ...when,
      };
    }
  }
}

test('everybody finds what is theirs, and nothing else', async () => {
  const draw = drawFrom(process.env.SEED ?? 'pasts');
  const model = createModel();
  const log: string[] = [];
  let count = 0;
  const come = async (isSilent = false): Promise<Person> => {
    count += 1;
    const name = `Гость ${count}`;
    const phone = await server.newPhone(name);
    const tunnel = await server.anotherPhone(phone);
    const person = { phone, tunnel, name, place: newPlace(), visits: 0, isSilent, known: new Set<string>() };
    person.place = model.begin(person);
    return person;
  };
  const people = [await come(), await come(), await come(), await come(true)];
  let letters: Letter[] = [];
  const send = async (letter: Letter) => {
    const { by, text, pairId, action } = letter;
    const operation = by.place.pairId === pairId ? 'action' : 'past_action';
    const answer = by.tunnel.call(operation, { pairId, operationId: text, action });
    if (model.receive(letter)) await answer;
    else await expect(answer).rejects.toThrow(/STALE_ACTION|PAIR_CHANGED/);
  };
  for (let move = 1; move <= MOVES; move += 1) {
    const person = draw.one(people) as Person;
    const partner = people.find((other) => other !== person && other.place === person.place);
    const title = `name${move}`;
    const other = draw.one(people.filter((each) => each !== person)) as Person;
    const isOtherAlone = !people.some((each) => each !== other && each.place === other.place);
    const { role, id: pairId } = (await person.phone.call('bootstrap')).pair;
    person.place.pairId = pairId;
    const letter = letters.find(({ by }) => by === person);

    if (draw.chance(0.02)) {
      log.push(`${person.name} deletes`);
      await act(person.phone, 'delete');
      model.remove(person, partner);
      letters = letters.filter(({ by }) => by !== person);
      people.splice(people.indexOf(person), 1, await come(person.isSilent));
    } else if (partner && draw.chance(0.3)) {
      log.push(`${person.name} leaves ${partner.name}`);
      await act(person.phone, 'leave');
      model.leave(person, partner);
    } else if (!partner && isOtherAlone && person.visits < MOST_VISITS && draw.chance(0.5)) {
      person.visits += 1;
      log.push(`${person.name} comes to ${other.name}`);
      await person.phone.call('invite_accept', await other.phone.call('invite_create'));
      model.join(other, person);
    } else if (person.isSilent) {
      // Their phone is only opened.
      await person.phone.send({ type: 'RUBY_VISIT', utcOffsetMinutes: 180, now: Date.now() });
    } else if (letter && draw.chance(0.3)) {
      log.push(`${person.name} sends ${letter.text} to ${letter.to.name}`);
      letters = letters.filter((each) => each !== letter);
      await send(letter);
    } else if (partner && draw.chance(0.2)) {
      log.push(`${person.name} writes letter ${title}`);
      const message = chatMessage({ id: title, from: role, text: title });
      const action = { type: 'MESSAGE', message, to: partner.phone.id, now: Date.now() } as const;
      letters.push({ by: person, to: partner, text: title, pairId, action });
    } else if (draw.chance(0.3)) {
      log.push(`${person.name} writes ${title}`);
      const message = chatMessage({ id: title, from: role, text: title });
      await person.phone.send({ type: 'MESSAGE', message });
      model.act(person, ({ talk }) => talk.push(title), true);
    } else if (draw.chance(0.2)) {
      const gone = person.place.things.find(
        ({ kind, isPrivate, owner }) => kind === 'note' && (!isPrivate || owner === person),
      );
      if (!gone) continue;
      log.push(`${person.name} deletes note ${gone.title}`);
      await person.phone.send({ type: 'NOTE_DELETE', id: gone.title });
      model.act(person, (place) => {
        place.things = place.things.filter((thing) => thing !== gone);
      });
    } else {
      const kind = draw.one(kinds);
      const isPhoto = kind === 'captured' || kind === 'sent photo';
      const upload = { base64: btoa(title), mimeType: 'image/png' };
      const thing: Thing = {
        kind: kind ?? 'note',
        title: isPhoto ? (await person.phone.call('media', upload)).uri : title,
        owner: person,
        isPrivate: (kind === 'note' || kind === 'plan') && draw.chance(0.4),
      };
      log.push(`${person.name} makes ${thing.isPrivate ? 'private ' : ''}${kind} ${thing.title}`);
      await person.phone.send(making(thing, role));
      const isForOne = kind === 'sent photo' || kind === 'secret date';
      const make = ({ things, talk }: Place) => {
        things.push(thing);
        if (isPhoto) talk.push(thing.title);
        // The partner is told of it.
        if (kind === 'note' && !thing.isPrivate) talk.push(`Заметка: ${title}`);
        if (kind === 'wish') talk.push(`Желание: ${title}`);
      };
      model.act(person, make, isForOne, kind === 'secret date');
    }
    // Also what is deleted later, or lies in a card.
    for (const each of people) {
      const { talk } = each.place;
      for (const name of namesIn(JSON.stringify([talk, expectedFor(each)]))) each.known.add(name);
    }
    if (move % 3 > 0) continue;
    for (const each of people) {
      const { names, ...seen } = await seenBy(each);
      const about = { after: log.slice(-60), name: each.name };
      expect({ ...about, ...seen }).toEqual({ ...about, ...expectedFor(each) });
      const foreign = [...names].filter((name) => !each.known.has(name));
      expect({ ...about, foreign }).toEqual({ ...about, foreign: [] });
    }
  }
});

test('what earlier versions kept inside one pair is found where it belongs', async () => {
  const folder = join(await newDataFolder(), 'database');
  database = await openDatabase(folder);
  const [host, first, second] = ['a', 'b', 'c'].map((digit) => `${digit}0000000-0000-4000-8000-000000000000`);
  const [pair, old, current] = ['1', '2', '3'].map((digit) => `${digit}0000000-0000-4000-8000-000000000000`);
  for (const [sql, values] of [
    ...[host, first, second].map((id) => [
      'INSERT INTO users (id, email, created_at) VALUES ($1, $2, 0)',
      [id, id],
    ]),
    ['INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $2, 5)', [pair, current]],
    ['INSERT INTO pair_revisions (pair_id, revision) VALUES ($1, 7)', [pair]],
    ["INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, 'partner', $2)", [pair, second]],
    ...[
      [old, first],
      [current, second],
    ].map(([id, partner]) => [
      `INSERT INTO pair_states (id, pair_id, me_id, partner_id, dialogue_revision, layout) VALUES ($1, $2, $3, $4, 0, 1)`,
      [id, pair, host, partner],
    ]),
    ["DELETE FROM migrations WHERE name LIKE '007%'"],
    ['DROP TABLE files_to_remove'],
  ] as Statement[]) {
    await database.query(sql, values);
  }
  await database.close();

  // The host has left the second partner as well. The first one has left the host, who is nowhere by now.
  database = await openDatabase(folder);
  expect(await pastsOf(database, host as string)).toMatchObject([{ pairId: old, stateId: old, slot: 'me' }]);
  expect(await pastsOf(database, first as string)).toEqual([]);
  expect(await pastsOf(database, second as string)).toMatchObject([
    { pairId: pair, stateId: current, slot: 'partner' },
  ]);
  expect(await database.query('SELECT revision FROM pair_revisions WHERE pair_id = $1', [old])).toEqual([
    { revision: 7 },
  ]);
});

test('two who have met under an earlier version have a past from now on, and nobody loses anything', async () => {
  const folder = join(await newDataFolder(), 'database');
  database = await openDatabase(folder);
  const [host, guest, pair, home] = ['a', 'b', '1', '2'].map(
    (digit) => `${digit}0000000-0000-4000-8000-000000000000`,
  ) as [string, string, string, string];
  const state =
    'INSERT INTO pair_states (id, pair_id, me_id, partner_id, lived_by, dialogue_revision, layout)';
  for (const [sql, values] of [
    ...[host, guest].map((id) => ['INSERT INTO users (id, email, created_at) VALUES ($1, $2, 0)', [id, id]]),
    ...[pair, home].map((id) => ['INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $1, 5)', [id]]),
    ["INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, 'me', $2)", [pair, host]],
    ["INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, 'partner', $2)", [pair, guest]],
    ["INSERT INTO pairs_put_aside VALUES ($1, $2, 'me', 7)", [home, guest]],
    [`${state} VALUES ($1, $1, $2, $3, 'partner', 0, 1)`, [pair, host, guest]],
    [`${state} VALUES ($1, $1, $2, NULL, NULL, 0, 1)`, [home, guest]],
    ["DELETE FROM migrations WHERE name LIKE '021%'"],
    ['ALTER TABLE pair_states DROP COLUMN met_at'],
  ] as Statement[]) {
    await database.query(sql, values);
  }
  await database.close();

  database = await openDatabase(folder);
  expect(await pastsOfTwo(database, host, guest)).toMatchObject([{ pairId: pair, isCommon: true }]);
  expect(await pastsOf(database, guest)).toMatchObject([
    { pairId: pair },
    { pairId: home, holdsCopies: false },
  ]);
  expect(await isClosed(database, home)).toBe(true);
});

test('what somebody had said to one who was silent, under an earlier version, is theirs from now on', async () => {
  const folder = join(await newDataFolder(), 'database');
  database = await openDatabase(folder);
  const [anna, boris, gleb, home, withBoris, withGleb] = ['a', 'b', 'c', '1', '2', '3'].map(
    (digit) => `${digit}0000000-0000-4000-8000-000000000000`,
  ) as [string, string, string, string, string, string];
  const state =
    'INSERT INTO pair_states (id, pair_id, me_id, partner_id, lived_by, had_visitor, dialogue_revision, layout)';
  for (const [sql, values] of [
    ...[anna, boris, gleb].map((id) => [
      'INSERT INTO users (id, email, created_at) VALUES ($1, $2, 0)',
      [id, id],
    ]),
    ...[home, withBoris, withGleb].map((id) => [
      'INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $1, 5)',
      [id],
    ]),
    ["INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, 'me', $2)", [withBoris, anna]],
    ["INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, 'partner', $2)", [withBoris, boris]],
    ["INSERT INTO pairs_put_aside VALUES ($1, $2, 'me', 7, true)", [home, boris]],
    [`${state} VALUES ($1, $1, $2, NULL, NULL, false, 0, 1)`, [home, boris]],
    [`${state} VALUES ($1, $1, $2, $3, 'me', true, 0, 1)`, [withBoris, anna, boris]],
    [`${state} VALUES ($1, $1, $2, $3, 'partner', true, 0, 1)`, [withGleb, gleb, anna]],
    ["DELETE FROM migrations WHERE name LIKE '022%'"],
  ] as Statement[]) {
    await database.query(sql, values);
  }
  await database.close();

  database = await openDatabase(folder);
  expect(await pastsOf(database, anna)).toMatchObject([
    { pairId: withBoris, isCommon: true },
    { pairId: withGleb, isCommon: false },
  ]);
  expect(await pastsOf(database, boris)).toMatchObject([
    { pairId: withBoris },
    { pairId: home, holdsCopies: false },
  ]);
  expect(await pastsOf(database, gleb)).toEqual([]);
});

test('who has met a stranger under an earlier version doesn’t leave everything to them', async () => {
  const folder = join(await newDataFolder(), 'database');
  database = await openDatabase(folder);
  const services = { database, now: Date.now, settings: {}, log: () => {} } as unknown as Services;
  const [host, guest] = ['a', 'b'].map((digit) => `${digit}0000000-0000-4000-8000-000000000000`) as [
    string,
    string,
  ];
  for (const id of [host, guest]) {
    await database.query('INSERT INTO users (id, email, created_at) VALUES ($1, $2, 0)', [id, id]);
    await ensurePair(services, database, id);
  }
  const { turn } = await readPair(services, host);
  const { pairId = '' } = turn?.membership ?? {};
  await planChange(services, turn as PairTurn, (state) => ({ ...state, togetherSince: '2020-02-02' })).then(
    (planned) => storeChange(services, turn as PairTurn, planned),
  );
  await database.query(
    'INSERT INTO invitations (code, pair_id, invited_by, expires_at) VALUES ($1, $2, $3, $4)',
    ['AAAAAA', pairId, host, Date.now() + 60_000],
  );
  await joinPair(services, guest, { code: 'AAAAAA', pairId, invitedBy: host });
  await database.query(
    "UPDATE pair_states SET lived_by = 'partner', had_visitor = true WHERE lived_by IS NOT NULL",
  );
  await database.query("DELETE FROM migrations WHERE name LIKE '022%'");
  await database.close();

  database = await openDatabase(folder);
  const later = { ...services, database };
  const { turn: met } = await readPair(later, host);
  expect(met?.membership).toMatchObject({ doneBy: null, partner: { id: guest } });
  await database.transaction((db) => leavePair(later, db, met as PairTurn, crypto.randomUUID()));
  expect((await readPair(later, host)).turn?.stored.state.togetherSince).toBe('2020-02-02');
});
