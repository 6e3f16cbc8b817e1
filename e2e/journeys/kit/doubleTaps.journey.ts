import { strict as assert } from 'node:assert';
import { setTimeout as pause } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';
import { collectionMaterials, materialCards } from '@/domain/catalogue/liveCatalogue';
import { journey } from '@/e2e/harness/journey';
import { press, sees } from '@/e2e/harness/people';
import { turned } from '@/e2e/steps/cards';
import { field, messages, openDialogue } from '@/e2e/steps/dialogue';
import { cell, openTile } from '@/e2e/steps/games';
import { tapNotice } from '@/e2e/steps/notices';
import { answeredSession } from '@/features/catalogue/browser/testing/answeredSession';

const viewport = { width: 360, height: 740 };

/** As a finger does it: in the same place, whatever lies there by then. */
async function tapTwice(control: Locator, gap: number) {
  await control.hover();
  const box = await control.boundingBox();
  assert(box);
  await tap(control.page(), [box.x + box.width / 2, box.y + box.height / 2], [0, gap]);
}

/** Presses at these times, whether the page keeps up or not. */
async function tap(phone: Page, [x, y]: [number, number], times: number[]) {
  const session = await phone.context().newCDPSession(phone);
  const start = performance.now();
  const sent: Promise<unknown>[] = [];
  for (const time of times) {
    await pause(start + time - performance.now());
    const timestamp = (performance.timeOrigin + start + time) / 1000;
    for (const type of ['mousePressed', 'mouseReleased'] as const) {
      const event = { type, x, y, timestamp, button: 'left', clickCount: 1 } as const;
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
    // The form is there, and waits for her.
    await phone.getByRole('textbox', { name: 'Как подготовиться к свиданию' }).waitFor();
    await phone.reload();
  }

  await openDialogue(phone);
  for (const gap of gaps) {
    await field(phone).fill(`Через ${gap}`);
    await tapTwice(phone.getByRole('button', { name: 'Отправить сообщение' }), gap);
    await messages(phone, `Через ${gap}`).waitFor();
    // The microphone has not taken the focus, nor the keyboard with it.
    assert.equal(await field(phone).evaluate((element) => element.matches(':focus')), true);
  }
  const state = await anna.state();
  assert.deepEqual([state.dateSurprises.length, state.messages.length], [0, gaps.length]);
});

journey('what slides past takes no second half, and a slow page every press', async ({ newPair }) => {
  const { anna } = await newPair();
  const phone = await anna.openPhone({ viewport });
  const place: [number, number] = [180, 360];
  await phone.evaluate(`{
    globalThis.pressed = [];
    const page = document.createElement('div');
    const button = (name, style) => {
      const element = document.createElement('button');
      element.ariaLabel = name;
      element.style.cssText = 'position: fixed; inset: 0; z-index: 9;' + style;
      element.onclick = () => pressed.push(name);
      page.append(element);
      return element;
    };
    button('first', '');
    globalThis.sliding = button('sliding', 'transform: translateX(100%)');
    document.body.append(page);
  }`);
  const pressed = () => phone.evaluate('pressed.splice(0).join()');
  await tap(phone, place, [0]);
  // Without a frame between the movement and the press.
  await phone.evaluate(`{
    globalThis.touch = (...types) => {
      const place = { bubbles: true, clientX: ${place[0]}, clientY: ${place[1]}, isPrimary: true, detail: 1 };
      for (const type of types) document.elementFromPoint(${place}).dispatchEvent(new PointerEvent(type, place));
    };
    sliding.style.transform = 'none';
    touch('pointerdown', 'pointerup', 'click');
  }`);
  assert.equal(await pressed(), 'first');

  // What goes away under the finger isn't clicked, and the next tap may come at once.
  await phone.waitForTimeout(1500);
  await phone.evaluate(`{
    touch('pointerdown');
    sliding.style.transform = 'translateX(100%)';
    touch('pointerup');
    touch('pointerdown', 'pointerup', 'click');
    sliding.style.transform = 'none';
  }`);
  assert.equal(await pressed(), '');

  await phone.waitForTimeout(1500);
  await phone.evaluate(`{
    sliding.addEventListener('click', () => sliding.remove());
    const draw = () => {
      for (const end = performance.now() + 250; performance.now() < end; ) {}
      requestAnimationFrame(draw);
    };
    draw();
  }`);
  await tap(phone, place, [0, 220, 1200]);
  assert.equal(await pressed(), 'sliding,first');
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
