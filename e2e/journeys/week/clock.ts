import { runInThisContext } from 'node:vm';
import type { Page } from 'playwright-core';
import { timeOnDay, withTimeZone } from '@/domain/base/localTime';
import { install, ZONE } from '@/e2e/harness/phone';

/** One time for the back end and all phones. It runs as any other, and can be set. */
export type Clock = {
  /** Before the application starts on that phone. */
  join: (phone: Page) => Promise<void>;
  set: (day: string, time: string) => Promise<void>;
  pass: (milliseconds: number) => Promise<void>;
};

/** The harness has seen to it that `new Date()` follows. */
const movedBy = (milliseconds: number) =>
  `{ const { now } = Date; Date.now = () => now() + ${milliseconds}; }`;

async function move(phone: Page, milliseconds: number) {
  if (!phone.isClosed()) await install(phone, movedBy(milliseconds));
}

export function newClock(): Clock {
  const phones: Page[] = [];
  let passed = 0;

  async function pass(milliseconds: number) {
    passed += milliseconds;
    // The back end lives in this process. `passTime` would not do: some reducers ask `Date` themselves.
    runInThisContext(movedBy(milliseconds));
    await Promise.all(phones.map((phone) => move(phone, milliseconds)));
  }
  return {
    pass,
    set: (day, time) => pass(withTimeZone(ZONE, () => timeOnDay(day, time)) - Date.now()),
    async join(phone) {
      phones.push(phone);
      await move(phone, passed);
    },
  };
}
