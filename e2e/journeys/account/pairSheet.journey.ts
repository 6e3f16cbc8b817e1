/*
 * Connects a partner through the sheet in the gallery of components, with one step back on the
 * way, and checks that the sheet closes by itself at the end.
 */
import { galleryJourney } from '@/e2e/harness/journey';

galleryJourney('a partner is found in a sheet, which then goes away by itself', async ({ openPhone }) => {
  const phone = await openPhone({ path: '/#pairSheet' });
  const sheet = phone.getByRole('dialog', { name: 'Подключить партнёра' });
  const inviter = sheet.getByText('Тебя приглашает');
  const code = sheet.getByLabel('Код приглашения');
  await phone.getByRole('button', { name: 'Подключить партнёра' }).click();
  await sheet.getByRole('tab', { name: 'Ввести код' }).click();
  // Small letters and a space are typed on purpose: a code copied by hand must do as well.
  await code.fill('k7m 2qx');
  await code.press('Enter');
  await inviter.waitFor();

  // Escape leads one step back, and doesn't close the sheet.
  await phone.keyboard.press('Escape');
  await inviter.waitFor({ state: 'detached' });
  // The code isn't typed again, so the field must have kept it through the step back.
  await sheet.getByRole('button', { name: 'Проверить приглашение' }).click();
  await sheet.getByRole('button', { name: 'Подключиться' }).click();
  await sheet.waitFor({ state: 'detached' });
  await phone.getByText('Вас двое').waitFor();
});
