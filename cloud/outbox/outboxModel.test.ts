import { message, remove } from '@/cloud/testing/outboxHarness';
import { lastingStorage } from '@/platform/storage/lastingStorage';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { memoryWindows } from '@/platform/testing/memoryWindows';
import type { StoreAction } from '@/store/actions';
import { type Draw, drawFrom } from '@/store/testing/chances';
import { createSyncQueue } from './outbox';
import type { OutboxItem } from './outboxItems';
import { withReplaced } from './superseded';

/**
 * Lives of a phone that is started again and again, or of up to four windows of one browser, on a disk and a line that
 * fail at random. In the end the server has to have what a plain list of all that was done comes to.
 *
 * `OUTBOX_LIVES=1000 OUTBOX_FIRST=300 npx jest outboxModel` goes through the lives 300 to 999 in a quarter of a minute.
 */
const LIVES = Number(process.env.OUTBOX_LIVES ?? 50);
const FIRST = Number(process.env.OUTBOX_FIRST ?? 0);
const STEPS = 80;
const MOST_WINDOWS = 4;

jest.setTimeout(60_000 + LIVES * 200);
beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

/** By version of the note, the one that the person had before them. */
const writtenOn = new Map<string, string>();
function note(text: string, before: string): StoreAction {
  writtenOn.set(text, before);
  return { type: 'NOTE_SAVE', note: { id: 'note', text }, base: { title: before } } as unknown as StoreAction;
}
function goesOnFrom(text: string, earlier: string): boolean {
  const before = writtenOn.get(text);
  return before !== undefined && (before === earlier || goesOnFrom(before, earlier));
}
const answer = (text: string, change: boolean, now: number) =>
  ({
    type: 'SCENARIO_ANSWER',
    id: 'session',
    cardId: 'card',
    person: 'me',
    answer: text,
    change,
    now,
  }) as StoreAction;
const move = (id: string, now: number) =>
  ({ type: 'LOCAL_GAME_ACTIONS', actions: [{ type: 'GUESS_NEXT', id, now }] }) as StoreAction;

const isRefused = (action: StoreAction) =>
  action.type === 'NOTE_SAVE' && `${action.note.text}`.startsWith('refused');

/**
 * By record, what these actions come to. The server merges a note that was changed from another version than its own.
 * It replaces an answer only by one that is marked as a `change`.
 *
 * In a browser, an earlier version of a note may arrive as well, and the test allows that: when the disk was full, a
 * window can't know that another one has corrected that version. Of several answers, the latest counts there.
 */
function outcome(actions: Iterable<StoreAction>, at?: 'phone' | 'browser'): Map<string, string> {
  const records = new Map<string, string>();
  let answeredAt = 0;
  for (const action of actions) {
    if (action.type === 'MESSAGE') records.set(action.message.id, 'sent');
    if (action.type === 'MESSAGE_DELETE') records.delete(action.id);
    if (action.type === 'NOTE_SAVE') {
      const [text, stored] = [`${action.note.text}`, records.get('note') ?? ''];
      const isKnown = action.base?.title === stored || (at === 'browser' && goesOnFrom(text, stored));
      records.set('note', at && !isKnown ? `${text} and ${stored}` : text);
    }
    if (action.type === 'SCENARIO_ANSWER') {
      const isTaken =
        at === 'browser' ? Number(action.now) > answeredAt : action.change || !records.has('answer');
      if (isTaken) records.set('answer', `${action.answer}`);
      answeredAt = Math.max(answeredAt, Number(action.now));
    }
    if (action.type !== 'LOCAL_GAME_ACTIONS') continue;
    for (const { id, now } of action.actions as { id: string; now: number }[]) {
      records.set(id, `${records.get(id) ?? ''} ${now}`);
    }
  }
  return records;
}

/** The id of what is stored under this key, if it waits to be sent. */
const itemOf = (key: string) => /^queue:item:(.*)/.exec(key)?.[1];

/** The device and the server. What happens to them goes into the story. */
function world(draw: Draw, isPhone: boolean) {
  const disk = memoryStorage();
  const openWindow = memoryWindows();
  const taken = new Map<string, StoreAction>();
  const story: string[] = [];
  /** Ids of all that the disk has ever had. */
  const written = new Set<string | undefined>();
  /** How often the line fails and the disk refuses a write, and until when it can't be read. */
  const trouble = { line: 0, write: 0, busyUntil: 0 };
  let opened = 0;

  async function pass(): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve, draw.whole(40)));
    if (draw.chance(trouble.line)) throw new Error('NETWORK_UNAVAILABLE');
  }

  function open() {
    opened += 1;
    const name = `window ${opened}`;
    const others = openWindow();
    let isOpen = true;
    const unless =
      <Given extends unknown[], Result>(fails: () => boolean, work: (...given: Given) => Promise<Result>) =>
      async (...given: Given): Promise<Result> => {
        // Nothing of a closed window reaches the disk any more.
        if (!isOpen) return new Promise(() => {});
        if (fails()) throw new Error('The disk fails');
        return work(...given);
      };
    /** Ids of all that has ever waited here. */
    const waited = new Set<string>();
    /** Whether a read of the disk fails. In the last 1.5 seconds of `busyUntil`, some reads succeed already. */
    const isBusy = () => trouble.busyUntil - Date.now() > (draw.chance(0.8) ? 0 : 1500);
    const isFull = () => draw.chance(trouble.write);
    const window = {
      name,
      moves: 0,
      items: [] as OutboxItem[],
      confirmed: [] as StoreAction[],
      queue: createSyncQueue<StoreAction[]>({
        key: 'queue',
        storage: lastingStorage({
          ...disk,
          getItem: unless(isBusy, disk.getItem),
          getItems: unless(isBusy, disk.getItems),
          keys: unless(isBusy, disk.keys),
          setItem: unless(isFull, async (key: string, value: string) => {
            await disk.setItem(key, value);
            written.add(itemOf(key));
          }),
          setItems: unless(isFull, async (values: ReadonlyMap<string, string>) => {
            await disk.setItems(values);
            for (const key of values.keys()) written.add(itemOf(key));
          }),
          // A browser that is full still removes.
          removeItem: unless(() => isPhone && isFull(), disk.removeItem),
        }),
        windows: isPhone ? undefined : others,
        async read() {
          await pass();
          return [...taken.values()];
        },
        upload: async (action) => action,
        async send(id, action) {
          await pass();
          if (isRefused(action)) throw new Error('TOO_LARGE');
          story.push(`${name} sends ${id}: ${JSON.stringify(action)}${taken.has(id) ? ' again' : ''}`);
          if (!taken.has(id)) taken.set(id, action);
          await pass();
          return [...taken.values()];
        },
        id: draw.id,
        base: (confirmed) => {
          window.confirmed = confirmed;
        },
        changed: (items) => {
          window.items = items;
          for (const { id } of items) waited.add(id);
        },
      }),
      /** Whether it shows this text. */
      shows: (text: string) =>
        JSON.stringify([window.confirmed, window.items.map(({ action }) => action)]).includes(`"${text}"`),
      /**
       * Whether the window can be closed without a loss: the disk has all that waits there. Nor may it still have a
       * message whose deletion it has never stored, or the next window would send that message.
       */
      async isKept() {
        const texts = (await disk.getItems((await disk.keys()).filter(itemOf))).values();
        const kept = [...texts]
          .map((text) => JSON.parse(text))
          .map(({ id, action }) => JSON.stringify([id, action]));
        const isClean = kept.length === window.items.length || [...waited].every((id) => written.has(id));
        return isClean && window.items.every(({ id, action }) => kept.includes(JSON.stringify([id, action])));
      },
      /** What waits here, was on the disk once, and is there in no version any more. */
      async lost() {
        const kept = (await disk.keys()).map(itemOf);
        return window.items.filter((item) => {
          const versions = withReplaced(item);
          return versions.some((id) => written.has(id)) && !versions.some((id) => kept.includes(id));
        });
      },
      close() {
        isOpen = false;
        window.queue.stop();
        others.close();
        story.push(`${name} closes`);
      },
    };
    story.push(`${name} opens`);
    void window.queue.start();
    return window;
  }
  return { disk, taken, story, trouble, open };
}

async function live(seed: string): Promise<void> {
  const draw = drawFrom(seed);
  // It decides how long the outbox waits before another attempt.
  jest.spyOn(Math, 'random').mockImplementation(() => draw.whole(1000) / 1000);
  const isPhone = draw.chance(0.3);
  const { disk, taken, story, trouble, open } = world(draw, isPhone);
  const windows: ReturnType<typeof open>[] = [];
  const done: StoreAction[] = [];
  const pass = (milliseconds: number) => jest.advanceTimersByTimeAsync(milliseconds);
  let latest = '';
  let answered = '';

  async function openAnother() {
    windows.push(open());
    await pass(3000);
  }

  async function act({ name, queue, shows }: (typeof windows)[number]): Promise<void> {
    const does = (action: StoreAction, checkpoint?: boolean) => {
      story.push(`${name}: ${JSON.stringify(action)}`);
      if (!isRefused(action)) done.push(action);
      queue.enqueue(action, checkpoint);
    };
    const choice = draw.whole(5);
    if (choice === 0) return does(message(draw.id()));
    if (choice === 1) {
      const seen = draw.one([...outcome(done).keys()].filter((id) => id.startsWith(seed) && shows(id)));
      if (seen) does(remove(seen));
    } else if (choice === 2 && (!latest || shows(latest))) {
      const before = latest;
      latest = `${draw.chance(0.4) ? 'refused ' : ''}${draw.id()}`;
      does(note(latest, before));
    } else if (choice === 3 && (!answered || shows(answered))) {
      const change = answered !== '';
      answered = draw.id();
      does(answer(answered, change, done.length + 1));
    } else if (choice === 4) does(move(`game of ${name}`, done.length), draw.chance(0.2));
  }

  const events = [
    () => Object.assign(trouble, { line: draw.one([0, 0.2, 1]) }),
    () => Object.assign(trouble, { write: draw.one([0, 0.5, 1]) }),
    () => Object.assign(trouble, { busyUntil: Date.now() + (draw.one([250, 1000, 8000]) ?? 0) }),
    () => windows[0]?.queue.recover(),
    async () => {
      const [oldest] = windows;
      if (!(await oldest?.isKept())) return;
      windows.shift()?.close();
      if (!windows.length) await openAnother();
    },
    () => (isPhone || windows.length === MOST_WINDOWS ? undefined : openAnother()),
  ];

  await openAnother();
  for (let count = 0; count < STEPS; count += 1) {
    if (draw.chance(0.7)) await act(draw.one(windows) as (typeof windows)[number]);
    else await draw.one(events)?.();
    await pass(draw.one([1, 20, 400, 6000]) ?? 0);
    // The phone may end the application at any time. So the disk always has some version of each item that it once had.
    const [lost] = isPhone ? ((await windows[0]?.lost()) ?? []) : [];
    if (lost) throw new Error([seed, 'The disk has lost', JSON.stringify(lost), ...story].join('\n'));
  }

  Object.assign(trouble, { line: 0, write: 0, busyUntil: 0 });
  for (let round = 0; round < 5; round += 1) {
    for (const { queue } of windows) {
      queue.flushGames();
      queue.recover();
    }
    await pass(40_000);
    // Somebody who sees a refused version writes a better one.
    const reader = windows.find(({ shows }) => latest.includes('refused') && shows(latest));
    if (!reader) continue;
    const better = note('the last version', latest);
    latest = 'the last version';
    done.push(better);
    reader.queue.enqueue(better);
  }

  const [expected, found] = [outcome(done), outcome(taken.values(), isPhone ? 'phone' : 'browser')];
  const records = [...new Set([...expected.keys(), ...found.keys()])];
  const wrong = [
    ...records.filter((record) => expected.get(record) !== found.get(record)),
    ...windows.flatMap(({ items }) => items.map(({ id }) => id)),
    ...(await disk.keys()).flatMap((key) => itemOf(key) ?? []),
  ];
  for (const { close } of windows) close();
  const isAbout = new RegExp(`${wrong[0]}\\b|(?:opens|closes)$`);
  const about = story.filter((line) => isAbout.test(line));
  if (wrong.length)
    throw new Error([`${seed}, ${isPhone ? 'a phone' : 'a browser'}`, wrong, ...about].join('\n'));
}

test('whatever fails, all that was done arrives once and in its order', async () => {
  for (let life = FIRST; life < LIVES; life += 1) await live(`life ${life}`);
});
