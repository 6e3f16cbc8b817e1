import { strict as assert } from 'node:assert';
import { setTimeout as pause } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';
import { collectionMaterials, materialCards } from '@/domain/catalogue/liveCatalogue';
import { journey } from '@/e2e/harness/journey';
import { press, reads, sees } from '@/e2e/harness/people';
import { turned } from '@/e2e/steps/cards';
import { field, messages, openDialogue } from '@/e2e/steps/dialogue';
import { cell, openTile } from '@/e2e/steps/games';
import { tapNotice } from '@/e2e/steps/notices';
import { answeredSession } from '@/features/catalogue/browser/testing/answeredSession';

const viewport = { width: 360, height: 740 };

/** Taps twice as a finger does: in the same place, whatever lies there at the second tap. */
async function tapTwice(control: Locator, gap: number) {
  await control.hover();
  const box = await control.boundingBox();
  assert(box);
  await tap(control.page(), [box.x + box.width / 2, box.y + box.height / 2], [0, gap]);
}

/** Presses at these times, in milliseconds from now, whether the page keeps up or not. */
async function tap(phone: Page, [x, y]: [number, number], times: number[]) {
  const session = await phone.context().newCDPSession(phone);
  const start = performance.now();
  const sent: Promise<unknown>[] = [];
  for (const [index, time] of times.entries()) {
    await pause(start + time - performance.now());
    const timestamp = (performance.timeOrigin + start + time) / 1000;
    for (const type of ['mousePressed', 'mouseReleased'] as const) {
      const event = { type, x, y, timestamp, button: 'left', clickCount: index + 1 } as const;
      sent.push(session.send('Input.dispatchMouseEvent', event));
    }
  }
  await Promise.all(sent);
  await session.detach();
}

const gaps = [60, 220, 400, 600];

journey('the second half of a double tap hits nothing that has only just come', async ({ newPair }) => {
  const { anna } = await newPair();
  const phone = await anna.openPhone({ viewport, reducedMotion: 'no-preference' });
  for (const gap of gaps) {
    await tapNotice(phone, { gameId: 'activity-21-5' });
    await press(phone, 'Открыть');
    await tapTwice(phone.getByRole('button', { name: 'Пригласить на свидание' }), gap);
    // The second tap hasn't sent the invitation: its form is still open.
    await phone.getByRole('textbox', { name: 'Как подготовиться к свиданию' }).waitFor();
    await phone.reload();
  }

  await openDialogue(phone);
  for (const gap of gaps) {
    await field(phone).fill(`Через ${gap}`);
    await tapTwice(phone.getByRole('button', { name: 'Отправить сообщение' }), gap);
    await messages(phone, `Через ${gap}`).waitFor();
    // The focus has stayed in the field. If the microphone, which comes in the button's place, had taken it, the
    // phone's keyboard would close.
    assert.equal(await field(phone).evaluate((element) => element.matches(':focus')), true);
  }
  const state = await anna.state();
  assert.deepEqual([state.dateSurprises.length, state.messages.length], [0, gaps.length]);
});

journey('a finger that taps twice between two new buttons presses neither', async ({ newPair, passTime }) => {
  const { anna } = await newPair();
  const phone = await anna.openPhone({ viewport, hasTouch: true, isMobile: true });
  await openTile(phone, 'С полуслова');
  await press(phone, 'Играть на одном устройстве');
  await press(phone, 'Играть без желания');
  const box = await phone.getByRole('button', { name: 'Начать минуту' }).boundingBox();
  assert(box);
  // The first tap presses this button, and two others come in its place. The second tap lands between them, close to
  // «Угадано +1», and must not press it.
  const point = { x: box.x + box.width / 2 + 3, y: box.y + box.height / 2 };
  // A person reads first whose turn it is.
  await phone.waitForTimeout(800);
  const session = await phone.context().newCDPSession(phone);
  const start = (performance.timeOrigin + performance.now()) / 1000;
  for (const timestamp of [start, start + 0.4]) {
    await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point], timestamp });
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
    // The button may take longer to come, but by the timestamps the second tap comes 400 ms after the first.
    await phone.getByRole('button', { name: 'Угадано +1' }).waitFor();
  }
  await passTime(60_000);
  await reads(phone, 'Угадано слов: 0');
});

journey('an answer tapped twice is one answer, and the next card stays unread', async ({ newPair }) => {
  const materials = collectionMaterials('collection-11');
  const open = materials.filter((each) => materialCards(each)[0]?.options?.length && !each.interaction);
  const answered = materials.filter((each) => !open.slice(0, 4).includes(each));
  const scenarioSessions = answered.map((each) => answeredSession(each, Date.now()));
  const { anna } = await newPair({ state: (state) => ({ ...state, scenarioSessions }) });
  const phone = await anna.openPhone({ viewport, reducedMotion: 'no-preference' });
  await phone.getByRole('button', { name: 'Оба странные' }).first().click();
  await press(phone, 'Показать');
  await turned(phone, () => press(phone, 'Начать'));
  for (const [index, gap] of [120, 280].entries()) {
    await turned(phone, () => tapTwice(phone.getByRole('radio').first(), gap));
    await phone.getByRole('radio').first().hover();
    await anna.until((state) => state.scenarioSessions.length > answered.length + index);
    assert.equal((await anna.state()).scenarioSessions.length, answered.length + index + 1);
  }
});

journey('who is quick elsewhere, or goes on with the same control, loses nothing', async ({ newPair }) => {
  const { anna } = await newPair();
  const phone = await anna.openPhone({ viewport });
  await openTile(phone, 'Крестики-нолики');
  await press(phone, 'Играть на одном устройстве');
  await press(phone, 'Играть без желания');
  await sees(phone, 'Анна, твой ход');
  const places = await Promise.all([1, 4, 2, 5, 3].map((number) => cell(phone, number).boundingBox()));
  for (const box of places) if (box) await phone.mouse.click(box.x + box.width / 2, box.y + box.height / 2);
  await phone.getByText('Победа – Анна').waitFor();
});
