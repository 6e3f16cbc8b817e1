import { strict as assert } from 'node:assert';
import { journey } from '@/e2e/harness/journey';
import { reopen } from '@/e2e/harness/people';
import { messages, openDialogue, write } from '@/e2e/steps/dialogue';
import { beginNote, openShelf } from '@/e2e/steps/space';
import { live } from '@/server/testing/testServer';

journey(
  'what somebody is writing goes along when a new partner comes to them',
  async ({ newPair, expectError }) => {
    // Анна's phone still asks for the pair in which she was, and the server refuses that.
    expectError(/status of 400/);
    const [{ anna, boris }, { boris: gleb }] = [await newPair(), await newPair()];
    const leave = async ({ call }: typeof boris) => {
      const plan = await call('account_action_preview');
      await call('account_action', {
        ...plan,
        action: 'leave',
        word: 'покинуть',
        requestId: crypto.randomUUID(),
      });
    };
    // Анна and Борис both do something in their pair, so the server keeps it while Анна is paired with Глеб.
    await live(anna, boris);
    await Promise.all([leave(boris), leave(gleb)]);
    const { code } = await anna.call('invite_create');

    const hers = await anna.openPhone();
    await anna.goOffline();
    await openDialogue(hers);
    await write(hers, 'Вернись');
    await messages(hers, 'Вернись').waitFor();
    await hers.keyboard.press('Escape');
    await openShelf(hers, 'Заметки');
    await beginNote(hers, 'Список на море');
    await gleb.call('invite_accept', { code });
    await anna.goOnline();

    await openShelf(hers, 'Заметки');
    await hers.getByRole('button', { name: 'Открыть запись Список на море' }).waitFor();
    await reopen(hers);
    await openDialogue(hers);
    await hers.getByText('Список на море').waitFor();
    assert.equal(await messages(hers, 'Вернись').count(), 0);
    // «Вернись» was said to Борис. It is in her dialogue with him, to which she returns when Глеб leaves.
    const told = hers.getByText('Ты и Борис больше не пара. У тебя всё, как было до этого.').waitFor();
    await Promise.all([leave(gleb), told]);
    await openDialogue(hers);
    await messages(hers, 'Вернись').waitFor();
  },
);

journey(
  'what was said to one whom the code has reached by mistake stays hers, and the next one doesn’t read it',
  async ({ newPair, expectError }) => {
    // Борис's phone still asks for the pair that he has left on another one, and the server refuses that.
    expectError(/status of 400/);
    const [{ anna, boris }, { boris: gleb }] = [await newPair(), await newPair()];
    const leave = async ({ call }: typeof boris) => {
      const plan = await call('account_action_preview');
      await call('account_action', {
        ...plan,
        action: 'leave',
        word: 'покинуть',
        requestId: crypto.randomUUID(),
      });
    };
    await Promise.all([leave(boris), leave(gleb)]);
    await anna.say('Жду тебя');
    const { code } = await anna.call('invite_create');
    const hers = await anna.openPhone();
    await openDialogue(hers);
    await gleb.call('invite_accept', { code });
    const { pair } = await gleb.call('bootstrap');
    const message = { id: 'his', from: pair.role, text: 'Кто здесь?', time: '12:00' };
    await gleb.call('action', { operationId: 'his', action: { type: 'MESSAGE', message } });
    await messages(hers, 'Кто здесь?').waitFor();

    const told = hers.getByText('Ты и Борис больше не пара.', { exact: true }).waitFor();
    await Promise.all([leave(gleb), told]);
    await messages(hers, 'Кто здесь?').waitFor();
    await messages(hers, 'Жду тебя').waitFor();
    await boris.call('invite_accept', await anna.call('invite_create'));
    const his = await boris.openPhone();
    await openDialogue(his);
    assert.equal(await messages(his, 'Кто здесь?').count(), 0);
    // She invites the first one once more, and what he has said is there for both.
    await leave(boris);
    await gleb.call('invite_accept', await anna.call('invite_create'));
    await reopen(hers);
    await openDialogue(hers);
    await messages(hers, 'Кто здесь?').waitFor();
  },
);

journey('words from a tunnel for one who was left on another phone are marked as not sent', async (story) => {
  // His tablet still asks for the pair in which he was, and the server refuses that.
  story.expectError(/status of 400/);
  const { anna, boris } = await story.newPair();
  await anna.say('Привет');
  await boris.say('Привет!');
  const tablet = await boris.openPhone();
  await openDialogue(tablet);
  await boris.goOffline();
  await write(tablet, 'Слова из тоннеля');
  await messages(tablet, 'Слова из тоннеля').waitFor();
  const plan = await boris.call('account_action_preview');
  const requestId = crypto.randomUUID();
  await boris.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId });
  await boris.goOnline();
  await tablet.getByText('Ты и Анна больше не пара.').waitFor();
  await openDialogue(tablet);
  await messages(tablet, 'Не отправлено').waitFor();
});
