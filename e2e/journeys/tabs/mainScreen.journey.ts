/*
 * Moves between the tabs and the dialogue by buttons, drags and Escape, and checks after each
 * return that the tab left behind is selected again. `pull` makes the drags, and `shows` confirms
 * both the tab and the dialogue's absence.
 */
import type { Page } from 'playwright-core';
import { galleryJourney } from '@/e2e/harness/journey';

/** Drags slowly across the screen, from one distance from the left edge to another, and lets go. */
async function pull(phone: Page, from: number, to: number) {
  await phone.mouse.move(from, 400);
  await phone.mouse.down();
  for (let step = 1; step <= 12; step++) {
    await phone.mouse.move(from + ((to - from) * step) / 12, 400);
    await phone.waitForTimeout(16);
  }
  // The pause takes the speed out of the release, so that the distance decides and not a flick.
  await phone.waitForTimeout(200);
  await phone.mouse.up();
}

galleryJourney('the dialogue comes in over any tab, and leads back to it', async ({ openPhone }) => {
  const phone = await openPhone({ path: '/#mainScreen' });
  const tab = (name: string) => phone.getByRole('tab', { name });
  const dialogue = phone.getByRole('textbox', { name: 'Сообщение' });
  const shows = async (name: string) => {
    await phone.getByRole('tab', { name, selected: true }).waitFor();
    await dialogue.waitFor({ state: 'detached' });
  };
  await shows('Активности');
  await tab('Игры').click();
  await tab('Диалог').click();
  await dialogue.waitFor();
  await phone.getByRole('button', { name: 'Вернуться: Игры' }).click();
  await shows('Игры');

  // A pull of 75 pixels is too short and changes nothing. The next one, of 245, brings the
  // dialogue in, and 205 the other way sends it back.
  await pull(phone, 5, 80);
  await shows('Игры');
  await pull(phone, 5, 250);
  await dialogue.waitFor();
  await pull(phone, 405, 200);
  await shows('Игры');

  await phone.getByRole('button', { name: 'Профиль и участники' }).click();
  await phone.getByRole('heading', { name: 'Олег + Аня' }).waitFor();
  await phone.keyboard.press('Escape');
  await phone.getByRole('button', { name: 'Открыть диалог' }).click();
  await dialogue.waitFor();
  await phone.keyboard.press('Escape');
  await shows('Игры');
  // With no layer left to close, Escape leads from the games to the first tab.
  await phone.keyboard.press('Escape');
  await shows('Активности');
});
