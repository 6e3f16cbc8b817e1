import { strict as assert } from 'node:assert';
import type { Locator } from 'playwright-core';
import { journey } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';
import { messages, openDialogue } from '@/e2e/steps/dialogue';
import { tapNotice } from '@/e2e/steps/notices';
import { date, targetsOn, withOneOfEach } from '@/e2e/steps/targets';
import { unreadChatCount } from '@/store/dialogue/readMarks';

journey('every kind of target opens, and messages are still marked as read', async ({ newPair }) => {
  const { anna, boris } = await newPair({ state: withOneOfEach });
  const phone = await openDialogue(await anna.openPhone());
  const sheets = phone.getByRole('dialog');

  /**
   * Checks that a new message counts as read. It would stay unread if the application thought that a sheet still covers
   * the dialogue, though the sheet has been closed.
   */
  const stillReads = async (text: string) => {
    await sheets.first().waitFor({ state: 'detached' });
    await boris.say(text);
    await messages(phone, text).waitFor();
    await anna.until((state) => unreadChatCount(state) === 0 || null);
  };
  const leave = async (text: string) => {
    await phone.keyboard.press('Escape');
    await stillReads(text);
  };

  await messages(phone, date.title).getByText(date.title).first().click();
  await sheets.getByText(date.title).first().waitFor();
  await leave('Идём?');

  // A saved moment is shown in «Наше», so the dialogue makes way for it.
  await tapNotice(phone, { eventKind: 'wish', targetId: 'sea' });
  await press(phone, 'Открыть сохранённый момент');
  await phone.getByTestId('story-highlight').waitFor();
  await phone.getByRole('tab', { name: 'Наше', selected: true }).waitFor();
  await tapNotice(phone, {});
  await stillReads('Помнишь?');

  for (const [index, [target, arrived]] of targetsOn(phone).entries()) {
    await tapNotice(phone, target);
    await arrived.waitFor();
    // This one opens a collection of cards, over which its intro lies at first.
    if (target.gameId === 'wish-cards-dark-2') await leaveIntro(arrived);
    // The same notification is tapped again, while what it has opened covers the dialogue.
    else {
      await boris.say(`Ты тут? ${index + 1}`);
      await messages(phone, `Ты тут? ${index + 1}`).waitFor({ state: 'attached' });
      await tapNotice(phone, target);
      await arrived.waitFor();
      assert(unreadChatCount(await anna.state()) > 0, 'A message that nobody has seen counts as read.');
    }
    await leave(`Ау ${index + 1}!`);
  }

  for (const eventKind of ['wish', 'note', 'memory', 'calendar']) {
    await tapNotice(phone, { eventKind, targetId: 'gone' });
    await stillReads(`Нет такого: ${eventKind}`);
  }
  // The weekly reminder is about no single plan, so it has no `targetId`. A tap on it opens the next plan.
  await tapNotice(phone, { eventKind: 'calendar' });
  await phone.getByRole('dialog', { name: 'Напоминание' }).waitFor();
  await leave('В пятницу свободна?');
});

async function leaveIntro(button: Locator) {
  await button.click();
  await button.waitFor({ state: 'detached' });
}
