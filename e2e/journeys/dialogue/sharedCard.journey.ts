/*
 * Shares one activity card from her phone and checks that each person reads it in their own
 * grammatical gender. The same two wordings are then expected in the pushed notice, the message,
 * the quote, the pinned bar and the search. He pins and answers the card first, so that the final
 * loop finds all of these on both phones.
 */
import { strict as assert } from 'node:assert';
import { eventually } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';
import { actOn, messages, openDialogue, write } from '@/e2e/steps/dialogue';

journey(
  'a card that is shared speaks to him as to him, and to her as to her',
  async ({ openPair, pushedNotices, shot }) => {
    const item = { kind: 'game', id: 'review-20261206-p1-22' } as const;
    const { hers, his } = await openPair({ actions: [['anna', { type: 'ACTIVITY_FAVORITE_TOGGLE', item }]] });
    const question = (told: string, banished: string) =>
      `Какую новость недели ты бы ${told} аршинными буквами, а какую ${banished} к кроссворду?`;
    // Only the two verbs differ. The space after the verb keeps his shorter form from matching
    // inside hers.
    const [toHer, toHim] = [question('напечатала', 'сослала'), question('напечатал', 'сослал')];

    await press(hers, 'Избранные активности');
    await hers.getByRole('button', { name: toHer }).click();
    await press(hers, 'Меню активности');
    await hers.getByRole('menuitem', { name: 'Поделиться' }).click();
    await press(hers, 'В наш диалог');
    await hers.getByText('Отправлено в ваш диалог.').waitFor();
    await eventually(async () => {
      const bodies = (await pushedNotices()).map(({ body }) => body);
      // She sent the card, yet the notice has to carry the wording meant for him, and there must
      // be just one.
      assert.deepEqual(bodies, [toHim]);
    });

    await openDialogue(his);
    await messages(his, toHim).waitFor();
    await shot(his, 'shared-card');
    await actOn(messages(his, toHim), 'Закрепить');
    await actOn(messages(his, toHim), 'Ответить');
    await write(his, 'Про енотов');
    // She closes the card, and then her favourites.
    await press(hers, 'Закрыть');
    await press(hers, 'Закрыть');
    await openDialogue(hers);
    for (const [phone, text] of [
      [hers, toHer],
      [his, toHim],
    ] as const) {
      await messages(phone, text).first().waitFor();
      await phone.getByRole('button', { name: `Ответ на сообщение: ${text}` }).waitFor();
      await phone
        .getByRole('button', { name: 'Перейти к закреплённому сообщению' })
        .getByText(text)
        .waitFor();
      await press(phone, 'Поиск в чате');
      // Characters 20 to 49 include the first verb, so each phone is searched with its own form.
      // His answer only quotes the card and has to drop out of the results.
      await phone.getByLabel('Поиск по переписке').fill(text.slice(20, 50));
      await messages(phone, 'Про енотов').waitFor({ state: 'detached' });
      await messages(phone, text).waitFor();
      await press(phone, 'Закрыть поиск');
    }
  },
);
