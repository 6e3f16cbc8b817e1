/*
 * Walks through the application with an accessibility checker and collects what it finds at each
 * stop. At every stop `look` runs two searches: `findings` asks the checker, and `pressedThrough`
 * looks for controls that lie under a dialog but can still be reached. The walk goes through the
 * tabs and their sheets by hand, then opens the remaining layers through notices. Each layer must
 * be closed and gone before the next stop, or it would be searched again there.
 */
import { strict as assert } from 'node:assert';
import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { journey } from '@/e2e/harness/journey';
import { press, sees } from '@/e2e/harness/people';
import { tapNotice } from '@/e2e/steps/notices';
import { targetsOn, withOneOfEach } from '@/e2e/steps/targets';
import { chatMessage } from '@/store/testing/pairState';

type Finding = { id: string; impact?: string | null; nodes: { html: string; failureSummary?: string }[] };

const passed = {
  // A control keeps its label when the words on it change: tests and people know it by that.
  'label-content-name-mismatch': { enabled: false },
  // The browser itself lets Tab stop at what scrolls and has no controls.
  'scrollable-region-focusable': { enabled: false },
};

/** The serious faults that the checker finds on the page, each with the start of its element. */
async function findings(phone: Page): Promise<string[]> {
  // This puts the checker into the page, where the next call finds it as `axe`.
  await phone.evaluate(axe.source);
  const { violations } = await phone.evaluate<{ violations: Finding[] }>(
    `axe.run({ resultTypes: ['violations'], rules: ${JSON.stringify(passed)} })`,
  );
  // Lesser faults are left out. One rule can fail on several elements, and each gets a line of its
  // own.
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 300)}`));
}

/** Controls that a screen reader can press though a layer lies over them. */
const pressedThrough = (phone: Page): Promise<string[]> =>
  phone.evaluate(() => {
    const controls =
      'button, a, input, textarea, [role=button], [role=tab], [role=radio], [role=switch], [role=link]';
    return [...document.querySelectorAll<HTMLElement>(controls)].flatMap((control) => {
      const { x, y, width, height } = control.getBoundingClientRect();
      // The middle of the control stands for the whole. Outside the visible part of the page there
      // is no element at that point, so a control that is scrolled away isn't reported.
      const over = document.elementFromPoint(x + width / 2, y + height / 2)?.closest('[role=dialog]');
      // Whatever is inert or hidden from assistive technology may lie under a layer, since a
      // screen reader skips it.
      const reachable = control.checkVisibility() && !control.closest('[inert], [aria-hidden=true]');
      // A control inside the dialog is covered by nothing but its own layer. The empty list makes
      // `flatMap` drop it.
      if (!over || !reachable || over.contains(control)) return [];
      return control.ariaLabel ?? control.textContent ?? control.outerHTML.slice(0, 200);
    });
  });

journey('a screen reader finds its way everywhere, and nothing under a layer', async ({ newPair }) => {
  const { anna } = await newPair({
    state(empty) {
      const state = withOneOfEach(empty);
      const reactions = { me: ['❤️'] };
      // A pinned message with a reaction brings more kinds of content into the dialogue for the
      // checker to see.
      const greeting = chatMessage({ id: 'm', from: 'partner', text: 'И тебе!', pinnedAt: 1, reactions });
      return { ...state, messages: [...state.messages, greeting] };
    },
  });
  const phone = await anna.openPhone();
  const found: string[] = [];
  // Faults are gathered, not thrown, so one run reports them for all places, each with the name of
  // its place.
  const look = async (place: string) => {
    for (const fault of [...(await findings(phone)), ...(await pressedThrough(phone))]) {
      found.push(`${place}: ${fault}`);
    }
  };
  const tab = (name: string) => phone.getByRole('tab', { name, exact: true }).click();
  const back = () => phone.keyboard.press('Escape');

  await look('Активности');
  for (const button of ['Профиль и участники', /^Общие рубины пары/, 'Избранные активности']) {
    await phone.getByRole('button', { name: button }).click();
    await phone.getByRole('dialog').waitFor();
    await look(`${button}`);
    await back();
    await phone.getByRole('dialog').waitFor({ state: 'detached' });
  }

  await phone.getByRole('button', { name: /^Какой настрой/ }).click();
  await phone.getByRole('button', { name: 'Показать' }).waitFor();
  await look('Какой настрой');
  await press(phone, 'Показать');
  await press(phone, 'Меню активности');
  await phone.getByRole('menuitem').first().waitFor();
  await look('Меню активности');
  await back();
  // The first Escape may close only the menu. The activity beneath is then searched again, and the
  // second Escape closes it.
  await phone.getByRole('menuitem').first().waitFor({ state: 'detached' });
  await look('Активность');
  await back();
  await phone.getByRole('dialog').waitFor({ state: 'detached' });

  await tab('Игры');
  await look('Игры');
  await phone.getByRole('button', { name: 'Кто из нас' }).click();
  await phone.getByRole('dialog').waitFor();
  await look('Кто из нас');
  await back();
  await phone.getByRole('dialog').waitFor({ state: 'detached' });
  await tab('Наше');
  await look('Моменты');
  await tab('Желания');
  await phone
    .getByRole('button', { name: /Выходные у моря/ })
    .first()
    .click();
  await sees(phone, 'Желание');
  await look('Желание');
  await press(phone, 'Поделиться');
  await phone.getByRole('button', { name: 'В наш диалог' }).waitFor();
  await look('Желание под «Поделиться»');
  // Two layers are open here, the choice of where to share and the wish beneath it, so it takes
  // two steps back.
  await back();
  await back();
  await phone.getByRole('dialog').waitFor({ state: 'detached' });
  await tab('Заметки');
  await look('Заметки');

  // The name is matched by its beginning, because the tab may say more than the bare word, which
  // the exact match in `tab` wouldn't find.
  await phone.getByRole('tab', { name: /^Диалог/ }).click();
  await phone.getByText('И тебе!').last().waitFor();
  await look('Диалог');
  await phone.getByRole('button', { name: 'Прикрепить к сообщению' }).click();
  await phone.getByRole('dialog').waitFor();
  await look('Вложения');
  await back();
  await phone.getByRole('dialog').waitFor({ state: 'detached' });

  // All the other sheets and layers are opened by a tap on a notification.
  for (const [target, arrived] of targetsOn(phone)) {
    // This one opens a collection of cards with its intro on top, and `back` would close only the intro.
    if (target.gameId === 'wish-cards-dark-2') continue;
    await tapNotice(phone, target);
    // The notice only starts the opening. Without this wait the search could look at the page
    // before the layer is there.
    await arrived.waitFor();
    await look(JSON.stringify(target));
    await back();
    await phone.getByRole('dialog').waitFor({ state: 'detached' });
  }

  assert.deepEqual(found, []);
});
