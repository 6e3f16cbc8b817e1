/*
 * Lets both phones begin the same thing with different delays, then counts what was stored. The
 * first journey runs through a board game, a guessing game, a scenario, a question and a date, and
 * clears the state between rounds. The other two have one phone offline while invitations are
 * made, so that two of them meet when it returns.
 */
import { strict as assert } from 'node:assert';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { journey } from '@/e2e/harness/journey';
import { press, reads, reopen, sees, write } from '@/e2e/harness/people';
import { messages } from '@/e2e/steps/dialogue';
import { chooseCollection, openTile, pick, take } from '@/e2e/steps/games';
import { tapNotice } from '@/e2e/steps/notices';

// Both partners start the same game, question or date at about the same time, or without a connection. They have to end
// up in one game or session together.

const SCENARIO = 'actions-20261205-collection-11-01';
const QUESTION = 'content-daily-mood-01';

journey('both begin at once, or shortly after each other, and meet', async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair({ viewport: { width: 360, height: 740 } });
  // Runs the same step on both phones in parallel and goes on only when both are through.
  const both = (act: (phone: Page) => Promise<unknown>) => Promise.all([hers, his].map(act));

  // Milliseconds between her press and his: together, while her request may still be on its way,
  // and well after it.
  for (const gap of [0, 300, 2000]) {
    const begin = async (button: string) => {
      // Hovering waits until the button is ready on both phones. Without it, a slow page would add
      // to the gap and the two presses would be further apart than intended.
      await both((phone) => phone.getByRole('button', { name: button, exact: true }).hover());
      await Promise.all([press(hers, button), pause(gap).then(() => press(his, button))]);
    };
    const open = (notice: Record<string, string>, ...buttons: string[]) =>
      both(async (phone) => {
        await tapNotice(phone, notice);
        // The buttons are pressed one after another, since each may appear only after the one
        // before.
        for (const name of buttons) await press(phone, name);
      });

    await open({ gameId: 'tic-tac-toe' }, 'Играть с двух устройств');
    await begin('Играть без желания');
    await take([hers, his], [1, 4]);

    await open({ gameId: 'guess:guess-home' }, 'Играть с двух устройств');
    await begin('Играть без желания');
    await both((phone) => pick(phone, 0));
    await both((phone) => phone.getByTestId('guess-round-answers').waitFor());

    await open({ gameId: SCENARIO });
    await begin('Начать');
    await both((phone) => press(phone, 'Сделано'));
    await anna.until(({ scenarioSessions: [one] }) => one?.endedAt);

    await open({ gameId: QUESTION });
    await both((phone) => write(phone, 'Твой ответ', 'В три'));
    await begin('Отправить ответ');
    // The scenario above already holds the first place in the list, so the question is the second
    // session.
    await boris.until(({ scenarioSessions: [, one] }) => one?.endedAt);

    await open({ dateId: 'date-1' });
    await begin('Выбрать');
    await anna.until(({ messages }) => messages.some(({ invitation }) => invitation?.status === 'accepted'));
    const { tableGames, guessGames, scenarioSessions, ...state } = await anna.state();
    // Other messages may have come from the games, so only those with an invitation are counted.
    const invitations = state.messages.filter(({ invitation }) => invitation);
    const counted = [tableGames, guessGames, scenarioSessions, invitations].map(({ length }) => length);
    // One board game, one guessing game, two sessions (the scenario and the question) and one
    // date. If the partners had missed each other, one of these numbers would be higher.
    assert.deepEqual(counted, [1, 1, 2, 1]);

    // Everything is removed, for the next round. Once both new messages are there, both phones know that the rest is
    // gone.
    await anna.changeState((all) => ({
      ...all,
      tableGames: [],
      guessGames: [],
      scenarioSessions: [],
      messages: [],
    }));
    // The gap is part of the text, so messages from an earlier round can't satisfy the wait below.
    const again = `Через ${gap} ещё раз`;
    await Promise.all([anna.say(again), boris.say(again)]);
    // Index 1 is the second of the two equal messages. Being in the page is enough, it needn't be
    // in view.
    await both((phone) => messages(phone, again).nth(1).waitFor({ state: 'attached' }));
  }
});

journey('an invitation that is sent again without a connection is one', async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair();
  await anna.goOffline();
  for (const time of [1, 2]) {
    await chooseCollection(hers, 'Играть с двух устройств');
    // Only the first pass sends an invitation. After the restart, the second pass must find it
    // still waiting without another press.
    if (time === 1) await press(hers, 'Играть без желания');
    await reads(hers, 'Нет связи. Игра продолжится, когда она появится.');
    await reopen(hers);
  }
  // He invites while hers is still held on her phone, so her stored invitation meets his when she
  // comes online.
  await chooseCollection(his, 'Играть с двух устройств');
  await press(his, 'Играть без желания');
  await sees(his, 'Приглашение отправлено');
  await anna.goOnline();
  await chooseCollection(hers, 'Играть с двух устройств');
  await Promise.all([pick(hers, 0), pick(his, 0)]);
  // Both picks have to land in the same game. Two separate games would fail on the length, and a
  // single pick wouldn't bring the round to `reveal`.
  await boris.until(({ guessGames }) => guessGames.length === 1 && guessGames[0]?.stage === 'reveal');
});

journey('both invite for a wish, and neither plays for one that they haven’t seen', async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair();
  // With him offline, her invitation is stored first and his waits on his phone until `goOnline`.
  await boris.goOffline();
  for (const [phone, wish] of [
    [hers, 'Сварить какао'],
    [his, 'Вымыть посуду'],
  ] as const) {
    await openTile(phone, 'Крестики-нолики');
    await press(phone, 'Играть с двух устройств');
    await write(phone, 'Что выполнит проигравший?', wish);
    await press(phone, 'Начать игру');
  }
  await boris.goOnline();
  await sees(his, 'Анна приглашает играть');
  await reads(his, 'На желание: Сварить какао');
  await reads(his, 'Твоё желание «Вымыть посуду» не в игре');
  // Two invitations for different wishes don't start the game by themselves. It stays `invited`
  // until he has read her wish and joins.
  assert.equal((await anna.state()).tableGames[0]?.status, 'invited');
  await press(his, 'Присоединиться');
  await take([hers, his], [1, 4]);
});
