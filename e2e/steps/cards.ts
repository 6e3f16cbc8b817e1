import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { plainText } from '@/e2e/harness/plainText';

export const frontCard = (phone: Page) =>
  phone.getByTestId('activity-front-card').filter({ visible: true }).last();

/** Presses the mouse on the middle of the front card, once the card lies still. Returns that place. */
export async function takeCard(phone: Page): Promise<{ x: number; y: number }> {
  await frontCard(phone).hover();
  const box = await frontCard(phone).boundingBox();
  assert(box);
  await phone.mouse.down();
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

/** Drags the front card by this distance and lets go: to the left for the next card, to the right for the previous. */
export async function swipeCard(phone: Page, dx = -140, dy = 0) {
  const { x, y } = await takeCard(phone);
  await phone.mouse.move(x + dx, y + dy, { steps: 6 });
  await phone.mouse.up();
}

/** Makes a move that brings another card to the front, and returns the text of that card. */
export async function turned(phone: Page, move: () => Promise<void>): Promise<string> {
  const before = await frontCard(phone).elementHandle();
  await move();
  await before?.waitForElementState('hidden');
  return plainText(await frontCard(phone).innerText());
}
