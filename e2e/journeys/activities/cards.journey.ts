/*
 * Turns cards in the gallery page, without accounts or a server session set up by the journeys.
 * The first journey uses mouse and keyboard and follows the position by the step label; the second
 * sends raw touch events and follows it by the cards' titles. Between them they settle when a
 * vertical movement turns a card and when it scrolls one.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { eventually } from '@/e2e/harness/eventually';
import { galleryJourney } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';
import { frontCard, swipeCard } from '@/e2e/steps/cards';

const cards = { path: '/#cards', viewport: { width: 360, height: 740 } };

const reaches = (phone: Page, step: number) => phone.getByLabel(`Шаг ${step} из 5`).waitFor();

galleryJourney('cards are leafed through by mouse and keyboard', async ({ openPhone }) => {
  // Animations are switched on here, so the swipes are tried against cards that really move.
  const phone = await openPhone({ ...cards, reducedMotion: 'no-preference' });
  await press(phone, 'Короткие');
  await frontCard(phone).hover();
  // The resting place is remembered before any turning. After all the swipes the front card must
  // lie exactly there again.
  const place = await frontCard(phone).boundingBox();

  // There is nothing before the first card, and a drag that is too short turns none.
  await swipeCard(phone, 140);
  await swipeCard(phone, -40);
  // `hover` waits until the card has stopped moving, so the step is read after the short drag has
  // settled.
  await frontCard(phone).hover();
  await reaches(phone, 1);

  await phone.getByRole('button', { name: 'Следующая карточка' }).press('Enter');
  await reaches(phone, 2);
  await phone.getByText('Листай').waitFor({ state: 'detached' });
  await swipeCard(phone);
  await reaches(phone, 3);
  await swipeCard(phone, 0, -130);
  await reaches(phone, 4);
  await phone.keyboard.press('ArrowLeft');
  await reaches(phone, 3);
  await phone.keyboard.press('ArrowRight');
  await reaches(phone, 4);
  await swipeCard(phone, 140);
  await reaches(phone, 3);
  await frontCard(phone).hover();
  assert.deepEqual(await frontCard(phone).boundingBox(), place);

  // While the menu is open, Escape closes only the menu. The next Escape closes the cards.
  await press(phone, 'Меню активности');
  await phone.getByRole('menu').waitFor();
  // The arrow must do nothing to the cards while the menu is open, which is why step 3 is expected
  // again afterwards.
  await phone.keyboard.press('ArrowRight');
  await phone.keyboard.press('Escape');
  await phone.getByRole('menu').waitFor({ state: 'detached' });
  await reaches(phone, 3);
  await phone.keyboard.press('Escape');
  await phone.getByTestId('activity-prompt-card').waitFor({ state: 'detached' });
});

galleryJourney('a finger scrolls a long card, and still swipes it away', async ({ openPhone }) => {
  const phone = await openPhone({ ...cards, hasTouch: true, isMobile: true });
  const session = await phone.context().newCDPSession(phone);
  // Sends one touch in eleven events: a start at (240, 360) and ten equal moves. With `dx` of -150
  // each move is 15 pixels and the finger lifts at x = 90.
  const swipe = async (dx: number, dy: number) => {
    await frontCard(phone).hover();
    for (let step = 0; step <= 10; step++) {
      const touchPoints = [{ x: 240 + (dx * step) / 10, y: 360 + (dy * step) / 10 }];
      await session.send('Input.dispatchTouchEvent', {
        type: step ? 'touchMove' : 'touchStart',
        touchPoints,
      });
    }
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  };
  const shows = (title: string) => frontCard(phone).getByText(title).waitFor();

  await press(phone, 'Особые');
  await swipe(-150, 0);
  await shows('Горы или море?');
  // This card is turned by an upward swipe. The long card below gets the same movement and must
  // scroll instead.
  await swipe(0, -150);
  await shows('Пикник на крыше');
  await swipe(-150, 0);
  await shows('Разговор без спешки');

  await swipe(0, -150);
  // The handle stays with this one element. A locator would look again and could find the next
  // card's text if the swipe had turned the card.
  const copy = await frontCard(phone).getByTestId('activity-card-copy').elementHandle();
  await eventually(async () => assert(await copy?.evaluate((text) => text.scrollTop > 50)));
  await swipe(-150, 0);
  await shows('Последняя карточка');
});
