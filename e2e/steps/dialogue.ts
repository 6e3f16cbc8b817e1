import { strict as assert } from 'node:assert';
import type { Locator, Page } from 'playwright-core';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { eventually } from '@/e2e/harness/eventually';

export const field = (phone: Page) => phone.getByRole('textbox', { name: 'Сообщение', exact: true });

/** The rows that are drawn, the oldest first; with a text, those that hold it. */
export const messages = (phone: Page, hasText?: string | RegExp) =>
  phone.getByTestId('dialogue-message').filter({ hasText });

export async function openDialogue(phone: Page): Promise<Page> {
  await phone.getByRole('tab', { name: /^Диалог/ }).click();
  await field(phone).waitFor();
  return phone;
}

export async function write(phone: Page, text: string): Promise<void> {
  await field(phone).fill(text);
  await phone.getByRole('button', { name: 'Отправить сообщение' }).click();
}

/** Holds a message until its actions have come, and presses these one after the other. */
export async function actOn(message: Locator, ...actions: string[]): Promise<void> {
  const phone = message.page();
  const panel = phone.getByRole('dialog');
  // Presses near the lower end of the row: at its upper end, the date of the day may stand above the message.
  const height = (await message.boundingBox())?.height ?? 0;
  await message.hover({ position: { x: 190, y: height - 20 } });
  await phone.mouse.down();
  await panel.waitFor();
  await phone.mouse.up();
  for (const name of actions) await panel.getByRole('button', { name, exact: true }).click();
  if (actions.length > 0) await panel.waitFor({ state: 'detached' });
}

/** Scrolls towards older messages by a positive distance, and waits until the list has moved. */
export async function scrollBack(phone: Page, distance: number): Promise<void> {
  const place = () =>
    phone.evaluate<string>(`{
      const row = document.elementFromPoint(200, 400)?.closest('[data-row]');
      row?.dataset.row + ' at ' + row?.getBoundingClientRect().top;
    }`);
  const before = await place();
  await phone.mouse.move(200, 400);
  await phone.mouse.wheel(0, -distance);
  await eventually(async () => assert.notEqual(await place(), before));
}

/** Gives a pair `count` messages, "№ 0 …", "№ 1 …" and so on, an hour apart and of uneven length, and then `newest`. */
export const longPast =
  (count: number, ...newest: ChatMessage[]) =>
  (state: PairState): PairState => {
    const past = Array.from({ length: count }, (_, index): ChatMessage => {
      const createdAt = Date.now() - (count - index) * 3_600_000;
      const text = `№ ${index} ${'ля-ля '.repeat((index * 7) % 19)}`.trim();
      return { id: `past-${index}`, from: index % 3 ? 'partner' : 'me', text, time: '12:00', createdAt };
    });
    return { ...state, messages: [...past, ...newest] };
  };

/** Watches a row in every frame. The returned function tells how many pixels at most it has moved since. */
export async function watchPlace(row: Locator): Promise<() => Promise<number>> {
  const phone = row.page();
  await row.evaluate((element) => void Object.assign(window, { watched: element }));
  // A text and not a function: a compiled function may call helpers that the page doesn't have.
  await phone.evaluate(`{
    const row = watched, start = row.getBoundingClientRect().bottom;
    window.strayed = 0;
    requestAnimationFrame(function next() {
      if (row !== watched) return;
      strayed = Math.max(strayed, row.isConnected ? Math.abs(row.getBoundingClientRect().bottom - start) : 9999);
      requestAnimationFrame(next);
    });
  }`);
  return () =>
    phone.evaluate(
      `new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => done(strayed))))`,
    );
}
