import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { PairState, Person as Slot } from '@/domain/records/pairState';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { drawFrom } from '@/store/testing/chances';
import { chatMessage } from '@/store/testing/pairState';

/**
 * People come and go, delete their accounts and return, in random order. After each few moves, everybody has to find
 * exactly what a plain model of the rules says. `docs/pairs.md`, "Whose is a pair", has these rules.
 */

/** `MOVES=2000 SEED=x npx jest pasts` makes more moves, and others. */
const MOVES = Number(process.env.MOVES ?? 90);
jest.setTimeout(240_000 + MOVES * 500);
/** The server lets nobody try more codes than this within a few minutes. */
const MOST_VISITS = 20;

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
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

/** Something that somebody has made or sent. Its title is unique. */
type Thing = {
  kind: (typeof kinds)[number];
  title: string;
  owner: Person;
  isPrivate?: boolean;
  /** Of a photo or a secret date: whether it was made while nobody else was there, and for no former partner either. */
  isForAnybody: boolean;
};

/** A pair, with the one or two people whose names it bears. The host comes first. */
type Place = {
  people: Person[];
  /** The server's id for it, which is known once somebody has made a move there. */
  pairId?: string;
  /** The older one of two pairs has the lower number. It comes first where both are equally long. */
  age: number;
  stage: 'open' | 'closed' | 'new' | 'common';
  /** Those who have done something since the two have first met. */
  doers: Set<Person>;
  /** The pair has begun when the two first met. */
  hasBegunForTwo?: boolean;
  talk: string[];
  things: Thing[];
};
type Person = {
  phone: Phone;
  tunnel: Phone;
  name: string;
  place: Place;
  visits: number;
  /** This one comes and goes, and never says a word. */
  isSilent: boolean;
  /** The names of all things and words that this person was ever allowed to see. */
  known: Set<string>;
};
/** A message that somebody has written without a connection, and that hasn't arrived yet. */
type Letter = { text: string; by: Person; to: Person; pairId: string; action: StoreAction };

function createModel() {
  let count = 0;
  const places = new Set<Place>();
  /** Pairs in which nobody is, each with the one for whom it waits. */
  const waiting = new Map<Place, Person>();
  const begin = (stage: Place['stage'], ...people: Person[]) => {
    count += 1;
    const place: Place = { people, age: count, stage, doers: new Set(), talk: [], things: [] };
    places.add(place);
    return place;
  };
  const isWith = (person: Person, other?: Person) => other !== undefined && other.place === person.place;

  function goTo(person: Person, to: Place, other?: Person) {
    const { place: from } = person;
    const goes = ({ owner, isPrivate, kind, isForAnybody }: Thing) =>
      owner === person &&
      (isPrivate || from.stage !== 'common') &&
      (isForAnybody || (kind !== 'sent photo' && kind !== 'secret date'));
    to.things.push(...from.things.filter(goes));
    from.things = from.things.filter((thing) => !goes(thing));
    if (!isWith(person, other)) waiting.set(from, person);
    if (from.stage === 'common' && to.stage === 'open') to.stage = 'closed';
    waiting.delete(to);
    person.place = to;
  }
  /** Somebody who is alone goes where they belong, if they aren't there. */
  function goHome(person: Person, mayStay: boolean, other?: Person) {
    const own = [...waiting.keys()].filter((place) => places.has(place) && waiting.get(place) === person);
    // Those in which this person was last come first.
    const homes = [...(mayStay ? [person.place] : []), ...own.reverse()];
    const pasts = homes.filter(({ stage }) => stage === 'common');
    const longest = (list: Place[]) =>
      list.toSorted((one, next) => next.talk.length - one.talk.length || one.age - next.age)[0];
    const enough = Math.min(500, (longest(pasts)?.talk.length ?? 0) / 10);
    const home = pasts.find(({ talk }) => talk.length >= enough) ?? longest(homes);
    if (home !== person.place)
      goTo(person, home ?? begin(person.place.stage === 'common' ? 'closed' : 'open', person), other);
  }
  return {
    begin,
    join(host: Person, guest: Person) {
      const past = [...places].find(({ people }) => people.includes(host) && people.includes(guest));
      const own = host.place.stage === 'open' ? host.place : undefined;
      const place = past ?? own ?? begin('new', host, guest);
      for (const person of [host, guest]) if (person.place !== place) goTo(person, place);
      if (!past) Object.assign(place, { people: [host, guest], stage: 'new', hasBegunForTwo: !own });
    },
    /** Somebody says or does something. With a partner beside them, it may make a common past. */
    act(person: Person, partner: Person | undefined, change: (place: Place) => void) {
      const { place } = person;
      change(place);
      if (place.stage !== 'new' || !partner) return;
      place.doers.add(person);
      if (place.doers.size > 1) place.stage = 'common';
    },
    leave(person: Person, partner: Person) {
      const { place } = person;
      const [host, guest] = place.people as [Person, Person];
      const [leaver, stayer] = place.stage === 'common' ? [person, partner] : [guest, host];
      goHome(leaver, false, stayer);
      if (place.stage === 'common' || place.doers.size > 0) return goHome(stayer, true);
      if (!place.hasBegunForTwo) return void Object.assign(place, { people: [host], stage: 'open' });
      goHome(stayer, false);
      places.delete(place);
    },
    remove(person: Person, partner: Person | undefined) {
      if (partner) this.leave(person, partner);
      for (const place of places) {
        if (place === person.place || waiting.get(place) === person) places.delete(place);
        place.things = place.things.filter(
          ({ owner, isPrivate, kind }) => owner !== person || !(isPrivate || kind === 'secret date'),
        );
      }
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

/** The names of all things and words in a text. Each has one of its own. */
const namesIn = (text: string) => new Set(text.match(/name\d+|remote\/[\w-]+/g));

const expectedFor = (person: Person) => ({
  // A sent photo is in the model by its address, and its message has no text.
  talk: person.place.talk.slice(-50).map((text) => (text.includes('remote/') ? '' : text)),
  things: person.place.things
    .filter(({ isPrivate, kind, owner }) => owner === person || !(isPrivate || kind === 'secret date'))
    .map(({ kind, title }) => `${/photo|captured/.test(kind) ? 'photo' : kind} ${title}`)
    .sort(),
});

const DAY = 86_400_000;
const materialId = catalogueMaterials.find((each) => each.date && !materialAdult(each))?.id ?? '';

/** The action by which somebody makes a thing. */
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
    const person = { phone, tunnel, name, visits: 0, isSilent, known: new Set<string>() } as Person;
    person.place = model.begin('open', person);
    return person;
  };
  const people = [await come(), await come(), await come(), await come(true)];
  let letters: Letter[] = [];
  for (let move = 1; move <= MOVES; move += 1) {
    const person = draw.one(people) as Person;
    const partner = people.find((other) => other !== person && other.place === person.place);
    const title = `name${move}`;
    const other = draw.one(people.filter((each) => each !== person)) as Person;
    const isOtherAlone = !people.some((each) => each !== other && each.place === other.place);
    const { role, id: pairId, companion: to } = (await person.phone.call('bootstrap')).pair;
    person.place.pairId = pairId;
    const letter = letters.find(({ by }) => by === person);
    const write = (text: string) =>
      ({ type: 'MESSAGE', message: chatMessage({ id: text, from: role, text }), now: Date.now() }) as const;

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
      // This is what a phone sends when it is only opened.
      await person.phone.send({ type: 'RUBY_VISIT', utcOffsetMinutes: 180, now: Date.now() });
    } else if (letter && draw.chance(0.3)) {
      log.push(`${person.name} sends ${letter.text} to ${letter.to.name}`);
      letters = letters.filter((each) => each !== letter);
      const { text, action } = letter;
      const operation = letter.pairId === pairId ? 'action' : 'past_action';
      const answer = person.tunnel.call(operation, { pairId: letter.pairId, operationId: text, action });
      if (person.place.people.includes(letter.to)) {
        await answer;
        model.act(person, partner, ({ talk }) => talk.push(text));
      } else await expect(answer).rejects.toThrow(/STALE_ACTION|PAIR_CHANGED/);
    } else if (draw.chance(0.15)) {
      // A phone without a connection doesn't know yet that the partner has gone.
      const listener = partner ?? other;
      log.push(`${person.name} writes letter ${title} to ${listener.name}`);
      const action = { ...write(title), to: listener.phone.id };
      letters.push({ by: person, to: listener, text: title, pairId, action });
    } else if (draw.chance(0.3)) {
      log.push(`${person.name} writes ${title}`);
      await person.phone.send({ ...write(title), to });
      model.act(person, partner, ({ talk }) => talk.push(title));
    } else if (draw.chance(0.2)) {
      const gone = person.place.things.find(
        ({ kind, isPrivate, owner }) => kind === 'note' && (!isPrivate || owner === person),
      );
      if (!gone) continue;
      log.push(`${person.name} deletes note ${gone.title}`);
      await person.phone.send({ type: 'NOTE_DELETE', id: gone.title });
      model.act(person, partner, (place) => {
        place.things = place.things.filter((thing) => thing !== gone);
      });
    } else {
      const kind = draw.one(kinds) ?? 'note';
      const isPhoto = kind === 'captured' || kind === 'sent photo';
      const upload = { base64: btoa(title), mimeType: 'image/png' };
      const thing: Thing = {
        kind,
        title: isPhoto ? (await person.phone.call('media', upload)).uri : title,
        owner: person,
        isPrivate: (kind === 'note' || kind === 'plan') && draw.chance(0.4),
        isForAnybody: kind === 'sent photo' ? person.place.stage === 'open' : !partner && !to,
      };
      log.push(`${person.name} makes ${thing.isPrivate ? 'private ' : ''}${kind} ${thing.title}`);
      await person.phone.send({ ...making(thing, role), to });
      model.act(person, partner, ({ things, talk }) => {
        things.push(thing);
        if (isPhoto) talk.push(thing.title);
        // A card in the dialogue tells the partner of a new note or wish.
        if (kind === 'note' && !thing.isPrivate) talk.push(`Заметка: ${title}`);
        if (kind === 'wish') talk.push(`Желание: ${title}`);
      });
    }
    // Whoever could see something once may still find its name later, for example in a card.
    for (const each of people) {
      for (const name of namesIn(JSON.stringify([each.place.talk, expectedFor(each)]))) each.known.add(name);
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
