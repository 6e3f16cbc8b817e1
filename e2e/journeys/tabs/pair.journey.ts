/*
 * Checks what the other side sees when a connection breaks, and what the browser of a test phone
 * can do. The first journey starts with one unread message, lets Boris write while Anna is
 * offline, and expects the second message only after she is back. The second uses the microphone,
 * position, speech and file chooser directly, without a partner's help.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { eventually } from '@/e2e/harness/eventually';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { anna, press, questions, reopen, walk, welcome } from '@/e2e/harness/people';
import { POSITION } from '@/e2e/harness/phone';

const unread = (phone: Page, count: number) =>
  phone.getByRole('tab', { name: `Диалог, непрочитанных: ${count}` });

journey('a pair hears of each other, and catches up after a tunnel', async ({ openPair, pushedNotices }) => {
  const { anna, boris, hers, his } = await openPair({
    state: (state) => ({ ...state, activityPoints: 4000, heart: { ...state.heart, basis: 4000 } }),
    actions: [
      ['boris', { type: 'MESSAGE', message: { id: 'm1', from: 'partner', text: 'Едешь?', time: '18:05' } }],
    ],
    boris: { minor: true, viewport: { width: 320, height: 640 } },
  });
  for (const phone of [hers, his]) {
    // The last two digits are left open, so points earned while the phones start, up to 4099,
    // don't break the check.
    await phone.getByRole('button', { name: /^Общие рубины пары: 40\d\d$/ }).waitFor();
  }
  assert.deepEqual((await anna.state()).profileAges, { me: 'adult', partner: 'minor' });
  await unread(hers, 1).waitFor();
  await anna.until((state) => state.notificationsEnabled);

  await anna.goOffline();
  await boris.say('Ставлю чайник');
  await reopen(hers);
  await unread(hers, 1).waitFor();
  // Nothing can be awaited when a message should not come, and `count()` answers at once. The
  // pause gives a wrong second message time to show up.
  await hers.waitForTimeout(1000);
  assert.equal(await unread(hers, 2).count(), 0);
  await anna.goOnline();
  await unread(hers, 2).waitFor();
  await eventually(async () => assert.match(JSON.stringify(await pushedNotices()), /Ставлю чайник/));
});

journey('a phone has a microphone, a position and photos', async ({ newPair, openPhone }) => {
  const phone = await (await newPair()).anna.openPhone();

  // Resolves at the first chunk that holds data, with chunks coming about every 100 ms. Empty
  // chunks are passed over and leave the promise pending.
  const recorded = await phone.evaluate(`navigator.mediaDevices.getUserMedia({ audio: true }).then((stream) =>
    new Promise((heard) => {
      const recorder = new MediaRecorder(stream);
      recorder.ondataavailable = ({ data }) => data.size > 0 && heard(true);
      recorder.start(100);
    }))`);
  assert.ok(recorded);
  const latitude = await phone.evaluate(`new Promise((found, failed) =>
    navigator.geolocation.getCurrentPosition(({ coords }) => found(coords.latitude), failed))`);
  assert.equal(latitude, POSITION.latitude);
  // The promise's resolve function is itself the `onend` handler, so this step finishes only when
  // the speech has ended.
  await phone.evaluate(`new Promise((onend) =>
    speechSynthesis.speak(Object.assign(new SpeechSynthesisUtterance('Вдох'), { onend })))`);

  const fresh = await openPhone();
  await walk(fresh, [welcome, ...questions(anna).slice(0, 1)]);
  await chooseFiles(fresh, () => press(fresh, 'Выбрать фото из галереи'), samplePicture());
  await fresh.getByLabel('Выбор области фото').waitFor();
});
