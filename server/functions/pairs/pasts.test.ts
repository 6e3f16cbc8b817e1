import { join } from 'node:path';
import type { PairState } from '@/domain/records/pairState';
import type { Statement } from '@/server/functions/services';
import { type OpenDatabase, openDatabase } from '@/server/local/database';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { drawFrom } from '@/store/testing/chances';
import { chatMessage } from '@/store/testing/pairState';
import { pastsOf } from './pasts';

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
afterAll(async () => {
  await server.close();
  await database?.close();
});

/** By whom, unless the application tells it. */
type Said = { text: string; by?: Person };
type Note = { title: string; isPrivate: boolean; owner: Person };
/** What two people have lived, or what one has said alone. */
type Past = {
  people: Person[];
  talk: Said[];
  notes: Note[];
  waitsFor?: Person;
  meeting?: Meeting;
  /** Somebody has written there to one who has gone. */
  hadVisitor?: boolean;
};
/** Until both have done something there, two are no past: who goes is where they were before. */
type Meeting = { doers: Set<Person>; had: Map<Person, { past: Past } & Pick<Past, 'talk' | 'notes'>> };
type Person = { phone: Phone; tunnel: Phone; name: string; past: Past; visits: number };
/** Something that was written without a connection. */
type Letter = { by: Person; to: Person; text: string; past: Past; pairId: string; action: StoreAction };

const hadCompany = ({ people, meeting }: Past) => people.length > 1 && !meeting;
const newPast = (...people: Person[]): Past => ({ people, talk: [], notes: [] });

function createModel() {
  let pasts: Past[] = [];
  const begin = (...people: Person[]) => {
    const past = newPast(...people);
    pasts.push(past);
    return past;
  };

  /** Private notes go along, and what was made before anybody else was there. */
  const comesFrom = (past: Past, person: Person) => (note: Note) =>
    note.isPrivate ? note.owner === person : !hadCompany(past);
  function move(person: Person, to: Past, waits: boolean) {
    const { past } = person;
    const comes = comesFrom(past, person);
    to.notes = [...to.notes, ...past.notes.filter(comes)];
    past.notes = past.notes.filter((note) => !comes(note));
    if (waits) past.waitsFor = person;
    to.waitsFor = undefined;
    person.past = to;
  }
  /** The longest past with somebody, or else the talk with oneself. */
  function homeOf(person: Person, current?: Past): Past {
    const own = pasts.filter((past) => past === current || past.waitsFor === person);
    const rank = (past: Past) => Number(hadCompany(past)) * 1e6 + past.talk.length;
    return own.sort((a, b) => rank(b) - rank(a))[0] ?? begin(person);
  }
  const settle = (left: Person | undefined) => {
    const home = left && homeOf(left, left.past);
    if (left && home && home !== left.past) move(left, home, true);
  };
  function undo({ ...place }: Past, { doers, had }: Meeting) {
    const before = [...had];
    pasts = pasts.filter(
      (past) => past.meeting?.had !== had || before.some(([, { past: own }]) => own === past),
    );
    for (const [person, { past, talk: earlier, notes }] of before) {
      const foreign = before.flatMap(([other, theirs]) => (other === person ? [] : theirs.notes));
      const own = place.notes.filter((note) => !foreign.includes(note));
      const isHost = past.meeting?.had === had;
      // Letters may have reached it meanwhile.
      const talk = isHost ? earlier : past.talk;
      const comes = comesFrom(past, person);
      Object.assign(past, { talk, notes, waitsFor: undefined, meeting: undefined });
      if (isHost) past.people = [person];
      person.past = past;
      if (!doers.has(person)) continue;
      past.notes = [...(isHost ? [] : notes.filter((note) => !comes(note))), ...own];
      const said = place.talk.filter((each) => each.by === person && !talk.includes(each));
      if (isHost)
        past.talk = place.talk.filter(
          ({ by }) => !before.some(([other]) => other !== person && other === by),
        );
      else if (!hadCompany(past)) past.talk = [...talk, ...said];
      past.hadVisitor ||= !hadCompany(past) && said.length > 0;
    }
  }
  return {
    begin,
    join(host: Person, guest: Person) {
      const common = pasts.find(({ people }) => people.includes(host) && people.includes(guest));
      const had = new Map([host, guest].map((each) => [each, { ...each.past, past: each.past }]));
      const isOpen = !hadCompany(host.past) && !host.past.hadVisitor;
      const place = common ?? (isOpen ? host.past : begin(host));
      for (const person of [host, guest]) if (person.past !== place) move(person, place, true);
      place.people = [host, guest];
      if (!common) place.meeting = { doers: new Set(), had };
    },
    /** Somebody has done something where they are. */
    live(person: Person) {
      const { past } = person;
      past.meeting?.doers.add(person);
      if (past.meeting?.doers.size === 2) past.meeting = undefined;
    },
    /** A letter reaches the two for whom it is, or nobody. Tells whether it has arrived. */
    receive({ by, to, text, past }: Letter): boolean {
      const companion = past.people.find((each) => each !== by);
      const isHere = by.past === past;
      const isTheirs = pasts.includes(past) && past.people.includes(by) && hadCompany(past);
      const isFound = companion === to ? isHere || isTheirs : isHere && !companion;
      if (!isFound) return false;
      past.talk = [...past.talk, { text, by }];
      past.hadVisitor ||= !companion;
      if (isHere) this.live(by);
      return true;
    },
    leave(person: Person, left: Person | undefined) {
      const { past } = person;
      if (past.meeting) return undo(past, past.meeting);
      move(person, homeOf(person), false);
      settle(left);
    },
    remove(person: Person, left: Person | undefined): void {
      const { past } = person;
      if (past.meeting) {
        undo(past, past.meeting);
        this.remove(person, undefined);
        return;
      }
      past.notes = past.notes.filter(({ isPrivate, owner }) => !isPrivate || owner !== person);
      pasts = pasts.filter((each) => each.waitsFor !== person && (each !== past || left));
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
  return {
    talk: state.messages.filter(({ from }) => from !== 'system').map(({ text }) => text),
    notes: state.notes.map(({ title }) => title).sort(),
  };
}

const expectedFor = (person: Person) => ({
  talk: person.past.talk.slice(-50).map(({ text }) => text),
  notes: person.past.notes
    .filter(({ isPrivate, owner }) => !isPrivate || owner === person)
    .map(({ title }) => title)
    .sort(),
});

test('everybody finds what is theirs, and nothing else', async () => {
  const draw = drawFrom(process.env.SEED ?? 'pasts');
  const model = createModel();
  const log: string[] = [];
  let count = 0;
  const come = async (): Promise<Person> => {
    count += 1;
    const name = `Гость ${count}`;
    const phone = await server.newPhone(name);
    const tunnel = await server.anotherPhone(phone);
    const person = { phone, tunnel, name, past: newPast(), visits: 0 };
    person.past = model.begin(person);
    return person;
  };
  const people = [await come(), await come(), await come(), await come()];
  let letters: Letter[] = [];
  const send = async (letter: Letter) => {
    const { by, text, past, pairId, action } = letter;
    const isHere = by.past === past;
    const operation = isHere ? 'action' : 'past_action';
    const answer = by.tunnel.call(operation, { pairId, operationId: text, action });
    if (model.receive(letter)) await answer;
    else await expect(answer).rejects.toThrow(/STALE_ACTION|PAIR_CHANGED/);
  };
  for (let move = 1; move <= MOVES; move += 1) {
    const person = draw.one(people) as Person;
    const partner = people.find((other) => other !== person && other.past === person.past);
    const title = `${move}`;
    const isPrivate = draw.chance(0.4);
    const other = draw.one(people.filter((each) => each !== person)) as Person;
    const isOtherAlone = !people.some((each) => each !== other && each.past === other.past);
    const { role, id: pairId } = (await person.phone.call('bootstrap')).pair;
    const letter = letters.find(({ by }) => by === person);

    if (draw.chance(0.02)) {
      log.push(`${person.name} deletes`);
      await act(person.phone, 'delete');
      model.remove(person, partner);
      letters = letters.filter(({ by }) => by !== person);
      people.splice(people.indexOf(person), 1, await come());
    } else if (partner && draw.chance(0.3)) {
      log.push(`${person.name} leaves ${partner.name}`);
      await act(person.phone, 'leave');
      model.leave(person, partner);
    } else if (!partner && isOtherAlone && person.visits < MOST_VISITS && draw.chance(0.5)) {
      person.visits += 1;
      log.push(`${person.name} comes to ${other.name}`);
      await person.phone.call('invite_accept', await other.phone.call('invite_create'));
      model.join(other, person);
    } else if (letter && draw.chance(0.3)) {
      log.push(`${person.name} sends ${letter.text} to ${letter.to.name}`);
      letters = letters.filter((each) => each !== letter);
      await send(letter);
    } else if (partner && draw.chance(0.2)) {
      log.push(`${person.name} writes letter ${title}`);
      const message = chatMessage({ id: title, from: role, text: title });
      const action = { type: 'MESSAGE', message, to: partner.phone.id, now: Date.now() } as const;
      letters.push({ by: person, to: partner, text: title, past: person.past, pairId, action });
    } else if (draw.chance(0.5)) {
      log.push(`${person.name} writes ${title}`);
      const message = chatMessage({ id: title, from: role, text: title });
      await person.phone.send({ type: 'MESSAGE', message });
      person.past.talk = [...person.past.talk, { text: title, by: person }];
      model.live(person);
    } else {
      const gone =
        draw.chance(0.3) && person.past.notes.find((note) => !note.isPrivate || note.owner === person);
      log.push(`${person.name} ${gone ? 'deletes' : 'keeps'} note ${gone ? gone.title : title} ${isPrivate}`);
      if (gone) {
        await person.phone.send({ type: 'NOTE_DELETE', id: gone.title });
        person.past.notes = person.past.notes.filter((note) => note !== gone);
      } else {
        const visibility = isPrivate ? 'private' : 'shared';
        const note = { id: title, title, text: title, color: '', visibility } as const;
        await person.phone.send({ type: 'NOTE_SAVE', note });
        person.past.notes = [...person.past.notes, { title, isPrivate, owner: person }];
        // The partner is told of it.
        if (!isPrivate) person.past.talk = [...person.past.talk, { text: `Заметка: ${title}` }];
      }
      model.live(person);
    }
    if (move % 3 > 0) continue;
    for (const each of people) {
      const seen = { after: log.slice(-60), name: each.name, ...(await seenBy(each)) };
      expect(seen).toEqual({ after: log.slice(-60), name: each.name, ...expectedFor(each) });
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
