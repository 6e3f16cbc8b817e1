import type { Page } from 'playwright-core';
import { press } from '@/e2e/harness/people';

export async function openTile(phone: Page, title: string) {
  await phone.getByRole('tab', { name: 'Игры' }).click();
  await phone.getByRole('button', { name: title }).click();
}

// --- «Крестики-нолики»

export const cell = (phone: Page, number: number, mark = 'пусто') =>
  phone.getByRole('button', { name: `Клетка ${number} · ${mark}` });

/** The phones take turns. `click` waits until the other phone's move has arrived, as no cell can be pressed before. */
export async function take(phones: Page[], cells: number[]) {
  for (const [turn, number] of cells.entries())
    await cell(phones[turn % phones.length] as Page, number).click();
}

// --- «Кто из нас»

export async function chooseCollection(phone: Page, way: string) {
  await openTile(phone, 'Кто из нас');
  await press(phone, way);
  await phone.getByRole('button', { name: 'Милый бардак' }).click();
}

export const pick = (phone: Page, option: number) => phone.getByRole('radio').nth(option).click();

// --- «Любовь — это…»

export async function drawLine(phone: Page) {
  await phone.getByLabel('Холст. Нарисуйте пальцем').hover();
  await phone.mouse.down();
  await phone.mouse.move(120, 220, { steps: 4 });
  await phone.mouse.up();
}

// --- «Искушение»

/** Анна knows all the answers and Борис none. A joker card asks nothing, and doesn't count as a round. */
export async function playTemptation(phone: Page, wanted: number) {
  for (let rounds = 0; rounds < wanted; ) {
    await press(phone, 'Вытянуть карту');
    await phone.getByRole('button', { name: /^(Верно|Выполнено)/ }).waitFor();
    if (await phone.getByText('ответ совпал?').isVisible()) {
      // Whose turn it is depends on the jokers. Only for a man does the button say «угадал».
      const his = await phone.getByRole('button', { name: 'Не угадал 0', exact: true }).isVisible();
      const rating = his ? 'Не угадал 0' : 'Верно +4';
      await press(phone, rating);
      await phone.locator('[aria-label="Прогресс игры"][aria-valuenow="1"]').waitFor();
      await press(phone, rating);
      rounds += 1;
    }
    await phone.getByRole('button', { name: /^Выполн/ }).click();
    await press(phone, 'Да, выполнено');
  }
}
