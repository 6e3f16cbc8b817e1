import type { TestSession } from '@/cloud/testing/cloudDevice';
import { type Disk, newDisk, type Phone, startPhone } from '@/cloud/testing/pairDevice';
import { type Fate, startProxy } from '@/cloud/testing/proxy';
import { sameContent } from '@/domain/base/sameContent';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import {
  hangUp,
  type Phone as ServerPhone,
  startTestServer,
  type TestServer,
} from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';

/** How many actions all people do together. `SYNC_ACTIONS=20000 npx jest twoPairs` takes some minutes. */
const ACTIONS = Number(process.env.SYNC_ACTIONS ?? 2000);
/** A person with more actions in the outbox waits. Otherwise most would be sent only when all disturbances are over. */
const MOST_WAITING = 10;
const SERVER_RESTARTS = 2;
const PHOTOS = 40;
jest.setTimeout(240_000 + ACTIONS * 100);

const sleep = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
const chance = (share: number) => Math.random() < share;
const some = <Value>(values: readonly Value[]) => values[Math.floor(Math.random() * values.length)] as Value;

/** One person with their phone, which loses its connection, goes off and has a full disk now and then. */
async function startPerson(server: TestServer, account: ServerPhone) {
  const disk: Disk = newDisk();
  const { data } = await account.client.auth.getSession();
  const session = data.session as unknown as TestSession;
  const photos: string[] = [];
  while (photos.length < PHOTOS) {
    photos.push((await account.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' })).uri);
  }
  let troubled = true;
  let outage = false;
  const fateOf = (): Fate => {
    if (outage) return 'is lost';
    if (!troubled || chance(0.9)) return 'passes';
    return some(['is lost', 'loses its answer', 'arrives late', 'is refused']);
  };
  const proxy = await startProxy(server.url, fateOf);
  const story: string[] = [];
  const start = () => startPhone(proxy.url, session, disk, () => troubled && chance(0.03), story);
  let phone: Phone = await start();
  const switchOff = () => {
    const client = phone.switchOff();
    if (client) void hangUp(client);
  };
  /** The actions of this person. All have to arrive, in this order. */
  const done: StoreAction[] = [];

  return {
    account,
    photos,
    phone: () => phone,
    done: () => done,
    /** What has happened to some message. */
    storyOf: (id: string) => story.filter((line) => line.includes(id) || !line.includes('{')),

    act(action: StoreAction) {
      done.push(action);
      story.push(`does ${JSON.stringify(action)}`);
      phone.enqueue(action);
    },

    async loseConnection() {
      outage = true;
      proxy.cut();
      await sleep(Math.random() * 100);
      outage = false;
      phone.recover();
    },

    /** Starts the phone anew, once its disk has all actions of the outbox: they have to survive this. */
    async restart() {
      const isKept = async () => {
        const kept = await disk.keys();
        return phone.items.every(({ id }) => kept.some((key) => key.endsWith(`:item:${id}`)));
      };
      while (!(await isKept())) await sleep(20);
      switchOff();
      story.push('is started again');
      phone = await start();
    },

    async calmDown() {
      troubled = false;
      phone.recover();
      while (phone.items.length || phone.status.phase !== 'ready') {
        if (phone.status.phase !== 'sending') phone.recover();
        await sleep(20);
      }
    },

    leave() {
      switchOff();
      proxy.close();
    },
  };
}

type Somebody = Awaited<ReturnType<typeof startPerson>>;

/** Adds or changes a wish. The list soon is so long that the server sends only what has changed in it. */
function changeOfLongList({ phone, photos }: Somebody, now: number): StoreAction {
  const { person: author, userId } = phone().remote;
  const own = phone().confirmed.wishes.filter((wish) => wish.author === author && wish.id !== userId);
  if (own.length > 10 && chance(0.4)) {
    return { type: some(['WISH_TOGGLE', 'WISH_DELETE'] as const), id: some(own).id, now };
  }
  const fields = { title: 'Палатка', subtitle: '', category: '', done: false, imageUri: some(photos) };
  return { type: 'WISH_ADD', wish: { id: crypto.randomUUID(), author, ...fields }, now };
}

/** Restarts the server some times, spread over all actions. It then no longer knows what it has sent to the phones. */
async function restartNowAndThen(server: TestServer, people: Somebody[]) {
  for (let count = 1; count <= SERVER_RESTARTS; count += 1) {
    const due = (ACTIONS * count) / (SERVER_RESTARTS + 1);
    while (people.reduce((sum, person) => sum + person.done().length, 0) < due) await sleep(20);
    await server.restart();
  }
}

/**
 * Does random actions. With many of them it shows when they are done twice or in another order: a second pin takes the
 * first back, and the last title counts.
 */
async function live(person: Somebody, actions: number) {
  const own: string[] = [];
  const { person: from, userId } = person.phone().remote;
  for (let count = 0; count < actions; count += 1) {
    const now = Date.now();
    const id = some(own.slice(-30));
    const choice = id ? Math.random() : 0;
    if (!id || choice < 0.5) {
      const message: ChatMessage = { id: crypto.randomUUID(), from, text: `${count}`, time: '12:00' };
      own.push(message.id);
      person.act({ type: 'MESSAGE', message, now });
    } else if (choice < 0.75) person.act({ type: 'MESSAGE_PIN', id, now });
    else if (choice < 0.8) person.act({ type: 'MESSAGE_DELETE', id, now });
    else if (choice < 0.92) person.act(changeOfLongList(person, now));
    else {
      const wish = { id: userId, title: `${count}`, subtitle: '', category: '', done: false, author: from };
      person.act({ type: 'WISH_SAVE', wish, now });
    }
    if (chance(0.01)) await person.loseConnection();
    if (chance(0.005)) await person.restart();
    while (person.phone().items.length > MOST_WAITING) {
      await sleep(10);
      if (person.phone().status.phase !== 'sending') person.phone().recover();
    }
  }
}

/** What has to come out when every action counts once, and in its order: pinned or not, by message. */
function expectedPins(actions: readonly StoreAction[]): Map<string, boolean> {
  const pins = new Map<string, boolean>();
  for (const action of actions) {
    if (action.type === 'MESSAGE') pins.set(action.message.id, false);
    if (action.type === 'MESSAGE_DELETE') pins.delete(action.id);
    if (action.type === 'MESSAGE_PIN' && pins.has(action.id)) pins.set(action.id, !pins.get(action.id));
  }
  return pins;
}

/** The wishes that have to be there. */
function expectedWishes(actions: readonly StoreAction[]): string[] {
  const deleted = new Set(actions.flatMap((action) => (action.type === 'WISH_DELETE' ? action.id : [])));
  const added = actions.flatMap((action) => (action.type === 'WISH_ADD' ? action.wish.id : []));
  return added.filter((id) => !deleted.has(id)).sort();
}

/** Everything that the server has, read page by page. */
async function serverState({ call }: ServerPhone): Promise<PairState> {
  let { state }: { state: PairState } = await call('state');
  const newest = state;
  let messages = newest.messages;
  while (state.chatPage?.older) {
    ({ state } = await call('state', { chatScope: { anchor: state.chatPage.ids[0], direction: 'older' } }));
    const ids = new Set(state.chatPage?.ids);
    const known = new Set(messages.map(({ id }) => id));
    messages = [...state.messages.filter(({ id }) => ids.has(id) && !known.has(id)), ...messages];
  }
  return { ...newest, messages };
}

/** A state but for the dialogue, of which everybody has another part. */
const withoutDialogue = ({ messages: _messages, chatRead: _read, chatPage: _page, ...state }: PairState) =>
  state;

test('whatever goes wrong on the way, all actions arrive, once and in their order', async () => {
  const server = await startTestServer();
  const accounts = [...(await server.newPair()), ...(await server.newPair())];
  const people = await Promise.all(accounts.map((account) => startPerson(server, account)));
  try {
    const lives = people.map((person) => live(person, ACTIONS / people.length));
    await Promise.all([...lives, restartNowAndThen(server, people)]);
    await Promise.all(people.map((person) => person.calmDown()));

    for (const person of people) {
      const phone = person.phone();
      const { person: from, userId } = phone.remote;
      const state = await serverState(person.account);
      const written = state.messages.filter((message) => message.from === from && !message.sharedWish);
      const pins = written.map(({ id, pinnedAt }): [string, boolean] => [id, pinnedAt !== undefined]);
      const [found, expected] = [new Map(pins), expectedPins(person.done())];
      const wrong = [...found.keys(), ...expected.keys()].find((id) => found.get(id) !== expected.get(id));
      expect(wrong && person.storyOf(wrong)).toBeUndefined();
      const wishes = state.wishes.filter(({ id, author }) => author === from && id !== userId);
      expect(wishes.map(({ id }) => id).sort()).toEqual(expectedWishes(person.done()));
      const titles = person
        .done()
        .flatMap((action) => (action.type === 'WISH_SAVE' ? action.wish.title : []));
      expect(state.wishes.find(({ id }) => id === userId)?.title).toBe(titles.at(-1));

      // The partner's last changes are announced, in the dialogue or beside it.
      const caughtUp = () =>
        phone.confirmed.chatPage?.revision === state.chatPage?.revision &&
        sameContent(withoutDialogue(phone.confirmed), withoutDialogue(state));
      for (const end = Date.now() + 30_000; !caughtUp() && Date.now() < end; ) await sleep(20);
      expect(phone.confirmed.chatPage?.revision).toBe(state.chatPage?.revision);
      expect(withoutDialogue(phone.confirmed)).toEqual(withoutDialogue(state));
      const { mediaUrls } = await person.account.call('state');
      const paths = (urls: Record<string, string>) =>
        Object.keys(mediaUrls).map((reference) => urls[reference]?.split('/media/')[1]);
      expect(paths(phone.mediaUrls)).toEqual(paths(mediaUrls));
      const held = phone.confirmed.messages;
      expect(held).toEqual(state.messages.slice(-held.length));
    }
  } finally {
    for (const person of people) person.leave();
    await server.close();
  }
});
