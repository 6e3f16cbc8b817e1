/*
 * Fills a new pair's space with memories, a short talk and a photo message, then clicks through
 * four tabs on one phone and saves a picture of each in `docs/`.
 */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { addDays, dayStamp, localClock, withTimeZone } from '@/domain/base/localTime';
import { withPhones } from '@/e2e/harness/journey';
import { ZONE } from '@/e2e/harness/phone';

// Takes the pictures of the README from the running application.

const phoneSize = { viewport: { width: 390, height: 800 }, deviceScaleFactor: 1.5 };

/**
 * The first two lines are said before the photo is sent, the last one after it. `as const` keeps
 * the names exact, so that `pair[by]` has a type.
 */
const talk = [
  ['boris', 'Освобожусь в семь. Ужин дома или сбежим?'],
  ['anna', 'Сбежим! Помнишь тот домик в лесу?'],
  ['boris', 'Ещё бы. Термос с меня'],
] as const;

async function take(phone: Page, name: string) {
  // The page's policy forbids `waitForFunction`.
  await phone.evaluate('Promise.allSettled([...document.images].map((image) => image.decode()))');
  // Decoded images may still be moving into place, so the screen gets a moment to settle.
  await phone.waitForTimeout(1500);
  // At 390 by 800 and a scale of 1.5, the picture has 585 by 1200 pixels.
  await phone.screenshot({ path: `docs/${name}.png` });
}

withPhones(async ({ newPair }) => {
  const pair = await newPair(phoneSize);
  const { anna, boris } = pair;
  const phone = await anna.openPhone();
  const photo = (name: string) =>
    anna.upload({ name, mimeType: 'image/jpeg', buffer: readFileSync(`assets/photos/${name}.jpg`) });

  for (const [index, imageKey] of ['nature', 'pottery', 'camera', 'dinner'].entries()) {
    // Indexes 0 to 2 get yesterday's date, and index 3 gets the day six days ago.
    const isoDate = addDays(dayStamp(), index < 3 ? -1 : -6);
    const memory = { id: imageKey, title: '', date: isoDate, isoDate, imageKey, uri: await photo(imageKey) };
    await anna.send({ type: 'MEMORY_SAVE', memory });
  }
  for (const [by, text] of talk.slice(0, 2)) await pair[by].say(text);
  const time = withTimeZone(ZONE, () => localClock());
  const message = { id: 'cabin', from: anna.person, text: '', time, imageUri: await photo('cabin') };
  await anna.send({ type: 'MESSAGE', message });
  // The reaction names the message by its id, so the message is sent first.
  await boris.send({ type: 'MESSAGE_REACT', id: message.id, emoji: '❤️' });
  for (const [by, text] of talk.slice(2)) await pair[by].say(text);

  // The keys are the tabs' names on the screen, the values the names of the pictures.
  const tabs = { Диалог: 'dialogue', Активности: 'activities', Игры: 'games', Наше: 'space' };
  for (const [name, picture] of Object.entries(tabs)) {
    await phone.getByRole('tab', { name }).click();
    await take(phone, picture);
    if (picture === 'dialogue') await phone.keyboard.press('Escape');
  }
});
