import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { DateSurprise } from '@/domain/records/dates';
import { type OpenDatabase, openDatabase } from '@/server/local/database';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { clockWork } from './clockWork';
import { planChange, storeChange, withPair } from './pairs/changePair';
import { ensurePair } from './pairs/membership';
import type { Services } from './services';

const now = Date.UTC(2026, 4, 10, 12);
let folder: string;
let database: OpenDatabase;
beforeAll(async () => {
  folder = await newDataFolder();
  database = await openDatabase(join(folder, 'database'), process.env.DATABASE_URL);
});
afterAll(async () => {
  await database.close();
  rmSync(folder, { recursive: true });
});

/** A person whose secret dates have all fallen due, the first of them so long ago. */
async function withDates(services: Services, count: number, minutesAgo: number): Promise<string> {
  const [userId, partnerId] = [crypto.randomUUID(), crypto.randomUUID()];
  for (const id of [userId, partnerId]) {
    await database.query('INSERT INTO users (id, email, created_at) VALUES ($1::uuid, $1::text, 0)', [id]);
  }
  await database.transaction((db) => ensurePair(services, db, userId));
  await database.query(
    "INSERT INTO pair_members (pair_id, slot, user_id) SELECT pair_id, 'partner', $2 FROM pair_members WHERE user_id = $1",
    [userId, partnerId],
  );
  const remindAt = now - minutesAgo * 60_000;
  const dateSurprises = Array.from({ length: count }, (_, place): DateSurprise => {
    const times = { createdAt: remindAt - 1, remindAt: remindAt + place, scheduledAt: now + 3_600_000 };
    return {
      id: `${place}`,
      materialId: 'm',
      createdBy: 'me',
      preparation: '',
      timezone: 'UTC',
      ...times,
    };
  });
  await withPair(services, userId, async (_, turn) => {
    if (!turn) throw new Error('There is no pair');
    await storeChange(
      services,
      turn,
      await planChange(services, turn, (state) => ({ ...state, dateSurprises })),
    );
  });
  return userId;
}

test('whoever has a hundred secret dates keeps nobody waiting, and none stays untold', async () => {
  let time = now - 86_400_000;
  const services = {
    database,
    now: () => time,
    push: async () => {},
    log: (text: string) => {
      throw new Error(text);
    },
    settings: { aiSelections: false, trials: false },
  } as unknown as Services;
  const people = [await withDates(services, 35, 60)];
  for (let others = 0; others < 110; others += 1) people.push(await withDates(services, 1, 5));
  time = now;
  const untold = async () => {
    const rows = await database.query<{ content: string }>(
      `SELECT content FROM state_fields WHERE field = 'dateSurprises' AND part = ''`,
    );
    const lists = rows.map(({ content }) => JSON.parse(content) as DateSurprise[]);
    return lists.map((list) => list.filter(({ notifiedAt }) => !notifiedAt).length).filter(Boolean);
  };

  const tell = jest.fn();
  await clockWork(services, tell);
  expect(await untold()).toEqual([25]);
  // After each hundred.
  expect(tell).toHaveBeenCalledTimes(2);
  for (let minute = 0; minute < 3; minute += 1) await clockWork(services);
  expect(await untold()).toEqual([]);
});
