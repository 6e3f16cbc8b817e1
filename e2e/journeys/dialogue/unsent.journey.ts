/*
 * Plays through what becomes of messages that the server refuses, or that never leave the phone,
 * while the partner's phone looks on. Helpers at the top intercept one phone's requests and keep a
 * log of the notices it shows. The journeys then reply to unsent messages, send them again or
 * delete them. A refusal has to be set up before the message is written, since it acts only on
 * requests made after it.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { write as fill, press, reads } from '@/e2e/harness/people';
import { plainText } from '@/e2e/harness/plainText';
import { actOn, messages, openDialogue, write } from '@/e2e/steps/dialogue';
import { tapNotice } from '@/e2e/steps/notices';

const remove = ['Удалить', 'Удалить сообщение'];
const gone = 'Сообщение удалено.';
/**
 * These two notices tell the kinds of deletion apart: `gone` for one that is finished, `waiting`
 * for one that still needs the connection.
 */
const waiting = 'Удалится, когда появится связь';

/** Has the server refuse every request that `isMeant` picks, until the returned function is called. */
async function refuse(phone: Page, code: string, isMeant: (body: string) => boolean) {
  // The route handler reads this flag at each request, so flipping it lets later requests through
  // while the route itself stays registered.
  let refuses = true;
  // A request without a body is tested as an empty string. Whatever isn't refused goes on with
  // `fallback`, to an earlier handler if there is one, otherwise to the network.
  await phone.route('**/functions/v1/brenta', (route) =>
    refuses && isMeant(route.request().postData() ?? '')
      ? route.fulfill({ status: 400, json: { code } })
      : route.fallback(),
  );
  return () => {
    refuses = false;
  };
}

/**
 * The dot doesn't match a line break, so both parts have to stand on one line of the body, in this
 * order. Callers drop the returned function, so pictures stay refused until the end of their
 * journey.
 */
const refusePictures = (phone: Page) =>
  refuse(phone, 'INVALID_MEDIA', (body) => /"media_upload".*"image\//.test(body));

async function sendPicture(phone: Page) {
  await press(phone, 'Прикрепить к сообщению');
  await chooseFiles(phone, () => press(phone, 'Галерея'), samplePicture());
}

/** Notes every notice that shows on the phone from now on. The returned function gives them. */
async function listen(phone: Page): Promise<() => Promise<string[]>> {
  // The script is a string, so it runs in the page and sees nothing from here but the texts put in
  // as JSON. It looks once per animation frame, so that a short notice isn't missed, and notes a
  // notice that stays for many frames only once. The doubled backslash leaves the escape for the
  // page to read: non-breaking spaces become plain ones before the comparison.
  await phone.evaluate(`{
    const heard = [];
    const look = () => {
      const shown = document.body.textContent.replaceAll('\\u00a0', ' ');
      for (const text of ${JSON.stringify([gone, waiting])}) {
        if (shown.includes(text) && heard.at(-1) !== text) heard.push(text);
      }
      requestAnimationFrame(look);
    };
    look();
    globalThis.heard = () => heard.splice(0);
  }`);
  // Each call empties the list. A notice that is still showing would then be noted a second time,
  // so wait until it is detached before calling this.
  return () => phone.evaluate('heard()');
}

// The photo stays refused throughout. Her reply to it still has to reach him, with the photo named
// in the quotation although he never got it.
journey('a reply to a photo that was refused arrives', async ({ openPair, expectError, shot }) => {
  expectError(/status of 400/);
  const { hers, his } = await openPair();
  await Promise.all([openDialogue(hers), openDialogue(his)]);
  await refusePictures(hers);
  await sendPicture(hers);
  await messages(hers, 'Не отправлено').waitFor();
  await actOn(messages(hers, 'Не отправлено'), 'Ответить');
  await write(hers, 'Это мы на море');
  // A second message after the reply shows that the refused photo holds up nothing behind it.
  await write(hers, 'Там было тепло');
  await messages(his, 'Там было тепло').waitFor();
  await messages(his, 'Это мы на море').getByLabel('Ответ на сообщение: Фото').waitFor();
  await shot(his, 'unsent-reply-his');
  await shot(hers, 'unsent-reply-hers');
});

journey(
  'an answer to a question that was refused is refused, too',
  async ({ openPair, expectError, shot }) => {
    expectError(/status of 400/);
    const { anna, hers, his } = await openPair();
    // Only requests that contain this quoted word are refused, so the rest of her traffic goes on
    // as usual until `accept` is called.
    const accept = await refuse(hers, 'PAIR_FULL', (body) => body.includes('"SCENARIO_START"'));
    // Leaves her in the dialogue with the answer marked as not sent. The button «Повторить» is the
    // sign that the refusal has come back, so the question isn't closed before that.
    const answer = async (gameId: string, text: string) => {
      await tapNotice(hers, { gameId });
      await fill(hers, 'Твой ответ', text);
      await press(hers, 'Отправить ответ');
      await hers.getByRole('button', { name: 'Повторить' }).waitFor();
      await press(hers, 'Закрыть');
      await openDialogue(hers);
      await messages(hers, 'Не отправлено').waitFor();
    };
    await answer('content-check-in-come-here-02', 'Чай');
    await shot(hers, 'unsent-answer');
    await actOn(messages(hers, 'Не отправлено'), ...remove);
    await reads(hers, gone);
    // Without a text, this waits until no message is left in the dialogue. The second answer below
    // can then be the only one marked as not sent.
    await messages(hers).waitFor({ state: 'detached' });
    await hers.getByTestId('sync-capsule').waitFor({ state: 'detached' });

    await press(hers, 'Вернуться: Активности');
    await answer('content-check-in-come-here-03', 'Кофе');
    // This attempt runs while the refusal still holds, so the message must keep its mark. Only the
    // attempt after `accept()` can clear it.
    await actOn(messages(hers, 'Не отправлено'), 'Отправить ещё раз');
    await messages(hers, 'Не отправлено').waitFor();
    accept();
    await actOn(messages(hers, 'Не отправлено'), 'Отправить ещё раз');
    await messages(hers, 'Не отправлено').waitFor({ state: 'detached' });
    await openDialogue(his);
    await messages(his).waitFor();
    // One session with one answer proves two things: the deleted «Чай» left no session behind, and
    // the repeated attempts with «Кофе» didn't start several.
    const [session, ...others] = await anna.until(({ scenarioSessions }) => scenarioSessions);
    assert.deepEqual([Object.values(session?.answers ?? {}), others], [[{ me: 'Кофе' }], []]);
  },
);

journey('what has never left her phone is deleted at once', async ({ openPair, expectError, shot }) => {
  expectError(/status of 400/);
  const { anna, boris, hers, his } = await openPair();
  await boris.say('Первое');
  await Promise.all([openDialogue(hers), openDialogue(his)]);
  await write(hers, 'Второе');
  // «Первое» and «Второе» are now on both phones, so unlike the photo and the later «Прости» they
  // can't be deleted without telling the server.
  await messages(his, 'Второе').waitFor();
  await refusePictures(hers);
  await sendPicture(hers);
  await messages(hers, 'Не отправлено').waitFor();
  const heard = await listen(hers);

  await anna.goOffline();
  await write(hers, 'Прости');
  await actOn(messages(hers, 'Прости'), ...remove);
  await reads(hers, gone);
  await shot(hers, 'unsent-gone');
  await hers.getByText(gone).waitFor({ state: 'detached' });
  // The log must hold `gone` alone. Had `waiting` flashed up first, even for a moment, it would be
  // in the list as well.
  assert.deepEqual(await heard(), [gone]);

  // The refused photo was tried while she was online, but it never arrived, so it too goes at once
  // without a connection.
  await actOn(messages(hers, 'Не отправлено'), ...remove);
  await reads(hers, gone);
  await hers.getByText(gone).waitFor({ state: 'detached' });
  assert.deepEqual(await heard(), [gone]);

  for (const text of ['Первое', 'Второе']) {
    await actOn(messages(hers, text), ...remove);
    await reads(hers, waiting);
    await shot(hers, 'unsent-waiting');
    await hers.getByText(waiting).waitFor({ state: 'detached' });
    assert.deepEqual(await heard(), [waiting]);
  }
  // He still has both messages, in their order, while she is offline. The `s` flag lets the dot
  // cross the line breaks between them.
  assert.match(plainText((await messages(his).allInnerTexts()).join()), /Первое.*Второе/s);
  await anna.goOnline();
  await messages(his).first().waitFor({ state: 'detached' });
  assert.equal(await messages(his).count(), 0);
});
