/*
 * Runs `clockWork` against a real database while the tests set the time themselves. Each test
 * first stores pairs with secret dates, then moves `time` to `now` and calls `clockWork` once for
 * each simulated minute. The callback handed to it stands for the push service: it gets the
 * notices and answers those that it has not taken, so an empty list means that all are delivered.
 * The database is shared by all tests in the file, so rows of earlier tests are still there when a
 * later one runs.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { DateSurprise } from '@/domain/records/dates';
import { type OpenDatabase, openDatabase } from '@/server/local/database';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { clockWork } from './clockWork';
import { planChange, storeChange, withPair } from './pairs/changePair';
import { ensurePair } from './pairs/people/slots';
import type { PushNotice, Services } from './services';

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

type Change = Parameters<typeof planChange>[2];

async function change(services: Services, userId: string, reduce: Change) {
  await withPair(services, userId, async (_, turn) => {
    if (!turn) throw new Error('There is no pair');
    await storeChange(services, turn, await planChange(services, turn, reduce));
  });
}

/**
 * Makes a pair with `count` secret dates whose invitations have all fallen due, the first `minutesAgo` minutes ago.
 * Answers the token of the invited person's phone.
 */
async function withDates(
  services: Services,
  count: number,
  minutesAgo: number,
  lead = 60 + minutesAgo,
): Promise<string> {
  // The partner's id also serves as the token of their phone, so a test can tell by the token
  // which pair a notice belongs to.
  const [userId, partnerId, session] = [crypto.randomUUID(), crypto.randomUUID(), crypto.randomUUID()];
  for (const id of [userId, partnerId]) {
    await database.query('INSERT INTO users (id, email, created_at) VALUES ($1::uuid, $1::text, 0)', [id]);
  }
  // This has to come before the next query, which finds the pair through the member row of
  // `userId` and adds the partner to it.
  await database.transaction((db) => ensurePair(services, db, userId));
  await database.query(
    "INSERT INTO pair_members (pair_id, slot, user_id) SELECT pair_id, 'partner', $2 FROM pair_members WHERE user_id = $1",
    [userId, partnerId],
  );
  await database.query('INSERT INTO sessions (id, user_id, created_at) VALUES ($1, $2, 0)', [
    session,
    partnerId,
  ]);
  await database.query(
    "INSERT INTO push_tokens (token, user_id, session_id, platform, updated_at) VALUES ($1::text, $1::uuid, $2, 'android', 0)",
    [partnerId, session],
  );
  // With the default `lead`, the date itself is always an hour after `now`: for 5 minutes ago, the
  // lead is 65 minutes, and -5 + 65 = 60.
  const remindAt = now - minutesAgo * 60_000;
  const dateSurprises = Array.from({ length: count }, (_, place): DateSurprise => {
    const times = {
      createdAt: remindAt - 1,
      remindAt: remindAt + place,
      scheduledAt: remindAt + lead * 60_000,
    };
    return {
      id: `${place}`,
      materialId: 'm',
      createdBy: 'me',
      preparation: `${place}`,
      timezone: 'UTC',
      ...times,
    };
  });
  // Each change is made as the person concerned: the partner turns on their own notices, and the
  // other one creates the dates.
  await change(services, partnerId, (state) => ({ ...state, notificationsEnabled: true }));
  await change(services, userId, (state) => ({ ...state, dateSurprises }));
  return partnerId;
}

let time: number;
const services = {
  // A getter, since `database` is only assigned in `beforeAll`, after this object has been made.
  get database() {
    return database;
  },
  now: () => time,
  // A logged fault becomes an error here, so that it does not pass unnoticed.
  log: (text: string) => {
    throw new Error(text);
  },
  settings: { aiSelections: false, trials: false },
} as unknown as Services;

beforeEach(() => {
  // The records are stored a day early, while their invitations still lie ahead. Each test then
  // sets `time` to `now`, when they are due.
  time = now - 86_400_000;
});

test('whoever has a hundred secret dates keeps nobody waiting, and all are told', async () => {
  const first = await withDates(services, 35, 60);
  const others: string[] = [];
  for (let count = 0; count < 30; count += 1) others.push(await withDates(services, 1, 5));
  time = now;
  const told: string[] = [];
  const minutePasses = async () => {
    await clockWork(services, undefined, async (notices) => {
      told.push(...notices.map(({ token }) => token));
      return [];
    });
    time += 60_000;
  };

  await minutePasses();
  // Of the 35 notices, 10 go out in the first minute, along with one for each of the 30 other
  // pairs. The next three minutes bring 10, 10 and 5.
  expect(told.toSorted()).toEqual([...Array(10).fill(first), ...others].toSorted());
  for (let minute = 0; minute < 3; minute += 1) await minutePasses();
  expect(told.filter((token) => token === first)).toHaveLength(35);
  expect(told).toHaveLength(35 + others.length);
});

test('an invitation that is due with the date itself is told, though the clock comes once a minute', async () => {
  // Due half a minute ago, with a lead of 0, so the date has already begun when the clock comes.
  const phone = await withDates(services, 1, 0.5, 0);
  time = now;
  const told: PushNotice[] = [];
  await clockWork(services, undefined, async (notices) => {
    told.push(...notices);
    return [];
  });
  expect(told.map(({ token }) => token)).toEqual([phone]);
});

test('what is marked as done is told a minute later, if the instance ended or the push service had no time', async () => {
  const phones = [await withDates(services, 1, 5), await withDates(services, 1, 5)];
  time = now;
  const ended = clockWork(services, undefined, () => Promise.reject(new Error('Ended')));
  await expect(ended).rejects.toThrow('Ended');

  const told: string[] = [];
  const minutePasses = async (takes: boolean) => {
    time += 60_000;
    await clockWork(services, undefined, async (notices) => {
      if (!takes) return notices;
      told.push(...notices.map(({ token }) => token));
      return [];
    });
  };
  await minutePasses(false);
  await database.query('DELETE FROM push_tokens WHERE token = $1', [phones[0]]);
  await minutePasses(true);
  // One more minute shows that a notice that was taken is not sent again.
  await minutePasses(true);
  // The first phone has signed out meanwhile.
  expect(told).toEqual([phones[1]]);
});

test('a push service that is too slow to say what it has taken tells nothing every minute', async () => {
  const phone = await withDates(services, 1, 5);
  time = now;
  let told = 0;
  for (let minute = 0; minute < 90; minute += 1) {
    await clockWork(services, undefined, async (notices) => {
      told += notices.filter(({ token }) => token === phone).length;
      return notices;
    });
    time += 60_000;
  }
  // Seven attempts in 90 calls: a notice that is never confirmed is neither repeated each minute
  // nor kept forever, as the empty table shows.
  expect(told).toBe(7);
  expect(await database.query('SELECT FROM notices_to_send')).toEqual([]);
});
