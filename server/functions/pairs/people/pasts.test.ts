import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { PairState, Person as Slot } from '@/domain/records/pairState';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { drawFrom } from '@/store/testing/chances';
import { chatMessage } from '@/store/testing/pairState';

/**
 * People come and go, delete their accounts and return, in random order. After each few moves, everybody has to find
 * exactly what a plain model of the rules says. `docs/pairs.md`, "Whose is a past", has these rules.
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
};
/** Something that somebody has said. `to` is the one for whom it was, where that one has never answered. */
type Word = {
  text: string;
  at: number;
  to?: Person;
  /** It has arrived when the two had a common past already, and comes along when they meet there again. */
  isLate?: boolean;
};
/** A pair: the common past of two people, or the own dialogue of one. */
type Place = {
  people: Person[];
  /** The server's id for it, which is known once somebody has made a move there. */
  pairId?: string;
  /** Counts up, so that the older one of two has the lower number. It comes first where both are equally long. */
  age: number;
  talk: Word[];
  things: Thing[];
  waitsFor?: Person;
  /** Of an own dialogue: whoever has gone from there without an answer. */
  listener?: Person;
  /** What was said there isn't for whoever comes next. */
  isClosed?: boolean;
  /** Of an own dialogue: what was made there has come along to a partner, and is outdated here. */
  holdsCopies?: boolean;
  /** Those of two who have done something since they met. Undefined in a common past. */
  doers?: Set<Person>;
  /** Whether one of two who have just met has said something to the other. */
  hasWords?: boolean;
  /** The own dialogues of two who have just met, and the pairs from which they have come, if from others. */
  own?: Map<Person, { alone: Place; from?: Place }>;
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
type Letter = Word & { by: Person; to: Person; pairId: string; action: StoreAction };

const hasLived = ({ people, doers }: Place) => people.length > 1 && !doers;
let pairs = 0;
const newPair = () => {
  pairs += 1;
  return pairs;
};
const newPlace = (...people: Person[]): Place => ({ people, age: newPair(), talk: [], things: [] });

/**
 * Which things go along with somebody: private ones always, and from an own dialogue also what they have made for two.
 */
const goesFrom = (place: Place, person: Person) => (thing: Thing) =>
  thing.isPrivate ? thing.owner === person : !hasLived(place) && thing.kind !== 'sent photo';

function createModel() {
  let places: Place[] = [];
  const begin = (...people: Person[]) => {
    const place = newPlace(...people);
    places.push(place);
    return place;
  };
  /** Where somebody without a partner is: in their longest common past, or else in their longest own dialogue. */
  function homeOf(person: Person, current?: Place): Place {
    const open = places.filter((place) => place === current || place.waitsFor === person);
    const rank = (place: Place) => Number(hasLived(place)) * 1e6 + place.talk.length;
    return open.sort((one, other) => rank(other) - rank(one) || one.age - other.age)[0] ?? begin(person);
  }
  /** Adds what somebody brings. Their private things replace those that they had there before. */
  function bring(person: Person, to: Place, things: Thing[]) {
    to.things = [...to.things.filter(({ isPrivate, owner }) => !isPrivate || owner !== person), ...things];
  }
  function withoutCopies(person: Person, place: Place) {
    const comesBack = goesFrom(place, person);
    if (place.holdsCopies && !hasLived(place))
      place.things = place.things.filter((thing) => !comesBack(thing));
    place.holdsCopies = false;
  }
  /** Takes somebody's things along from one pair to another. */
  function move(person: Person, from: Place, to: Place) {
    const goes = goesFrom(from, person);
    withoutCopies(person, to);
    bring(person, to, from.things.filter(goes));
    from.things = from.things.filter((thing) => !goes(thing));
  }
  /** Two meet again in their common past. What they have written to each other since then comes last there. */
  function bringLateWords(common: Place, ...two: Person[]) {
    for (const person of two) {
      for (const each of places.filter((place) => place.waitsFor === person && !hasLived(place))) {
        const isForOther = ({ to, isLate }: Word) => isLate && to?.place === common;
        common.talk.push(...each.talk.filter(isForOther));
        each.talk = each.talk.filter((word) => !isForOther(word));
      }
    }
  }
  function leavePast(person: Person, to: Place) {
    if (!hasLived(to)) {
      Object.assign(to, { isClosed: true, listener: undefined });
      const partners = places.filter((each) => hasLived(each) && each.people.includes(person));
      const isAnswered = ({ to: other, isLate }: Word) =>
        !isLate && partners.some(({ people }) => other && people.includes(other));
      to.things = to.things.filter(
        ({ kind, title }) =>
          kind !== 'sent photo' || !to.talk.some((word) => word.text === title && isAnswered(word)),
      );
      to.talk = to.talk.filter((word) => !isAnswered(word));
    }
    move(person, person.place, to);
    to.waitsFor = undefined;
    person.place = to;
  }
  const settle = (left: Person | undefined) => {
    const { place } = left ?? {};
    const home = left && homeOf(left, place);
    if (!left || !home || home === place) return;
    leavePast(left, home);
    Object.assign(place ?? {}, { waitsFor: left });
  };
  /** Two who have only just met part. Each goes on with their own dialogue. */
  function undo(place: Place) {
    const { people, pairId, own = new Map(), doers, hasWords } = place;
    places = places.filter((each) => each !== place);
    for (const [person, { alone, from }] of own) {
      const listener = people.find((each) => each !== person);
      if (hasWords && doers?.has(person)) {
        Object.assign(alone, { listener, isClosed: true });
        if (!from) alone.talk = alone.talk.map((word: Word) => ({ ...word, to: word.to ?? listener }));
      }
      if (!from) places.push(Object.assign(alone, { pairId }));
      else if (from !== alone) move(person, alone, from);
      person.place = from ?? alone;
      Object.assign(person.place, { waitsFor: undefined, holdsCopies: false });
    }
  }
  const isAllFor = (guest: Person, { isClosed, listener, talk }: Place) =>
    !isClosed || (listener === guest && talk.every(({ to }) => to === guest));
  return {
    begin,
    join(host: Person, guest: Person) {
      const common = places.find(
        (place) => hasLived(place) && place.people.includes(host) && place.people.includes(guest),
      );
      const isOpen = !common && !hasLived(host.place) && isAllFor(guest, host.place);
      const place = common ?? newPlace(host, guest);
      const own: Place['own'] = new Map();
      if (isOpen) {
        const { place: alone } = host;
        const { age, pairId, talk, things } = alone;
        Object.assign(place, { age, pairId, talk: [...talk], things: [...things] });
        places = places.filter((each) => each !== alone);
        own.set(host, { alone });
      }
      const doers = new Set(isOpen && host.place.isClosed ? [host] : []);
      for (const person of [host, guest]) {
        const from = person.place;
        if (from === place || (isOpen && person === host)) continue;
        const other = person === host ? guest : host;
        const brought = from.things.filter(goesFrom(from, person));
        bring(person, place, brought);
        Object.assign(from, { waitsFor: person, holdsCopies: !common });
        if (common) {
          from.things = from.things.filter((thing) => !brought.includes(thing));
          continue;
        }
        for (const each of places) {
          const words =
            each.waitsFor === person && !hasLived(each) ? each.talk.filter(({ to }) => to === other) : [];
          const photos = each.things.filter(
            ({ kind, title }) => kind === 'sent photo' && words.some(({ text }) => text === title),
          );
          if (words.length > 0 && doers.size === 0) doers.add(person);
          for (const word of words) {
            place.talk.splice(place.talk.findLastIndex(({ at }) => at < word.at) + 1, 0, word);
          }
          place.things.push(...photos);
        }
        let alone = from;
        if (hasLived(from)) {
          const asides = places.filter((each) => each.waitsFor === person && !hasLived(each));
          alone = asides[0] ?? begin(person);
          withoutCopies(person, alone);
          bring(person, alone, brought);
          alone.waitsFor = person;
        }
        own.set(person, { alone, from });
      }
      for (const person of [host, guest]) person.place = place;
      place.waitsFor = undefined;
      if (common) return bringLateWords(place, host, guest);
      places.push(place);
      Object.assign(place, { own, doers, hasWords: doers.size > 0 });
    },
    /**
     * Changes the pair in which somebody is. If two have only just met there, it changes their own dialogue as well.
     *
     * @param isForOne it is said to the partner
     * @param isOnlyHere the own dialogue doesn't get it
     */
    act(
      person: Person,
      change: (place: Place, to?: Person) => void,
      { isForOne = false, isOnlyHere = false } = {},
    ) {
      const { place } = person;
      const { listener, doers, own } = place;
      change(place, listener);
      if (!doers) return;
      place.hasWords ||= isForOne;
      const alone = own?.get(person)?.alone;
      const other = place.people.find((each) => each !== person);
      if (alone && !isOnlyHere) change(alone, other);
      doers.add(person);
      if (doers.size < 2) return;
      for (const { alone: left, from } of own?.values() ?? []) if (from) left.holdsCopies = true;
      Object.assign(place, { doers: undefined, own: undefined });
    },
    /** A letter reaches the one for whom it is, or nobody. Answers whether it has arrived. */
    receive({ by, to, text, at, pairId }: Letter): boolean {
      // The two may also be together again in another pair.
      const isHere = by.place.pairId === pairId || by.place === to.place;
      const isOpen = (each: Place) => hasLived(each) || each.waitsFor === by;
      const place = isHere ? by.place : places.find((each) => each.pairId === pairId && isOpen(each));
      if (!place?.people.includes(by)) return false;
      const companion = place.listener ?? place.people.find((each) => each !== by);
      // Only an own dialogue takes what was said to somebody else. There it waits for that one.
      if (companion && companion !== to && (hasLived(place) || place.doers)) return false;
      const isLate = places.some(
        (each) => hasLived(each) && [by, to].every((one) => each.people.includes(one)),
      );
      const say = ({ talk }: Place) => talk.push({ text, at, to, isLate });
      if (!isHere) say(place);
      else this.act(by, say, { isForOne: true });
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

/** The names of all things and words in a text. Each has one of its own. */
const namesIn = (text: string) => new Set(text.match(/name\d+|remote\/[\w-]+/g));

const expectedFor = (person: Person) => ({
  // A sent photo is in the model by its address, and its message has no text.
  talk: person.place.talk.slice(-50).map(({ text }) => (text.includes('remote/') ? '' : text)),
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
    const { role, id: pairId, companion } = (await person.phone.call('bootstrap')).pair;
    person.place.pairId = pairId;
    const letter = letters.find(({ by }) => by === person);

    if (draw.chance(0.02)) {
      log.push(`${person.name} deletes`);
      await act(person.phone, 'delete');
      model.remove(person, partner);
      // A letter to them may still arrive, and it doesn't find them where they were.
      person.place = newPlace();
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
      await send(letter);
    } else if (draw.chance(0.15)) {
      // A phone without a connection doesn't know yet that the partner has gone.
      const to = partner ?? other;
      log.push(`${person.name} writes letter ${title} to ${to.name}`);
      const message = chatMessage({ id: title, from: role, text: title });
      const action = { type: 'MESSAGE', message, to: to.phone.id, now: Date.now() } as const;
      letters.push({ by: person, to, text: title, at: move, pairId, action });
    } else if (draw.chance(0.3)) {
      log.push(`${person.name} writes ${title}`);
      const message = chatMessage({ id: title, from: role, text: title });
      await person.phone.send({ type: 'MESSAGE', message, to: companion });
      model.act(person, ({ talk }, to) => talk.push({ text: title, at: move, to }), { isForOne: true });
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
      // Somebody who is alone plans a secret date for their next partner, whoever that will be.
      const to = kind === 'secret date' && !partner ? undefined : companion;
      await person.phone.send({ ...making(thing, role), to });
      const isForOne = kind === 'sent photo' || kind === 'secret date';
      const make = ({ things, talk }: Place, to?: Person) => {
        things.push(thing);
        const say = (text: string) => talk.push({ text, at: move, to });
        if (isPhoto) say(thing.title);
        // A card in the dialogue tells the partner of a new note or wish.
        if (kind === 'note' && !thing.isPrivate) say(`Заметка: ${title}`);
        if (kind === 'wish') say(`Желание: ${title}`);
      };
      model.act(person, make, { isForOne, isOnlyHere: kind === 'secret date' });
    }
    // Whoever could see something once may still find its name later, for example in a card.
    for (const each of people) {
      const { talk } = each.place;
      for (const name of namesIn(JSON.stringify([talk.map(({ text }) => text), expectedFor(each)])))
        each.known.add(name);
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
