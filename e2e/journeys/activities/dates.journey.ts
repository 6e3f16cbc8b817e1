import { strict as assert } from 'node:assert';
import { readFileSync } from 'node:fs';
import ICAL from 'ical.js';
import { comesTrue } from '@/e2e/harness/eventually';
import { galleryJourney, journey } from '@/e2e/harness/journey';
import { press, reads, sees, write } from '@/e2e/harness/people';
import { plainText } from '@/e2e/harness/plainText';
import { tapNotice } from '@/e2e/steps/notices';

const viewport = { width: 360, height: 740 };
const date = { id: 'activity-21-5', title: 'ГОСТ на поцелуй' };

journey(
  'a secret date reaches the partner without its title, and goes into a calendar',
  async ({ openPair }) => {
    const { anna, boris, hers, his } = await openPair({ viewport });
    const preparation = 'Тёплая куртка; шарф, перчатки\nи никаких вопросов';
    await tapNotice(hers, { gameId: date.id });
    await press(hers, 'Открыть');
    await press(hers, 'Пригласить на свидание');
    await write(hers, 'Как подготовиться к свиданию', preparation);
    await press(hers, 'Пригласить');
    await reads(hers, 'Приглашение отправлено');
    await press(hers, 'В избранное');
    await anna.until(({ favoriteActivities }) => favoriteActivities.some(({ id }) => id === date.id) || null);

    const { id, scheduledAt } = await boris.until(({ dateSurprises }) => dateSurprises[0]);
    await tapNotice(his, { targetId: `date-surprise:${id}` });
    await sees(his, 'Приглашаю на тайное свидание');
    await his.getByRole('dialog').getByText('и никаких вопросов').waitFor();
    const known = plainText(await his.getByRole('dialog').innerHTML()) + JSON.stringify(await boris.state());
    for (const secret of [date.id, date.title, 'Открыть своё свидание'])
      assert(!known.includes(secret), secret);

    await press(his, 'Добавить в календарь');
    const [file] = await Promise.all([
      his.waitForEvent('download'),
      press(his, 'Apple Calendar и другие (.ics)'),
    ]);
    assert.match(file.suggestedFilename(), /\.ics$/);
    const calendar = ICAL.Component.fromString(readFileSync(await file.path(), 'utf8'));
    const event = new ICAL.Event(calendar.getFirstSubcomponent('vevent') ?? undefined);
    assert.deepEqual(
      [event.summary, event.description, event.startDate.toJSDate().getTime(), event.duration.toSeconds()],
      ['Тайное свидание', preparation, scheduledAt, 3600],
    );

    await press(hers, 'Хочу это свидание');
    await press(hers, 'Открыть в диалоге');
    await hers.getByTestId('date-article').waitFor({ state: 'detached' });
    await anna.until(({ messages }) =>
      messages.some(({ text }) => text === `Хочу это свидание – «${date.title}»`),
    );
  },
);

galleryJourney('the calm practice is listened to, step after step', async ({ openPhone }) => {
  const phone = await openPhone({ viewport, path: '/#practice' });
  const player = (label: string) => phone.getByRole('button', { name: new RegExp(`^${label}, \\d:\\d\\d$`) });
  await phone.evaluate(`{
    const { play } = Audio.prototype;
    Audio.prototype.play = function () { globalThis.clip = this; return play.call(this); };
  }`);
  const sounds = (step: string) =>
    comesTrue(phone, `globalThis.clip?.src.includes('${step}') && !clip.paused && clip.currentTime > 0.2`);

  await press(phone, 'Успокоиться после ссоры');
  await player('Слушать').click();
  await sounds('preparation');
  await player('Пауза').click();
  await player('Продолжить').waitFor();
  for (const step of ['explanation', 'body', 'movement', 'breathing', 'feeling']) {
    await press(phone, 'Дальше');
    await sounds(step);
  }
  await phone.getByRole('checkbox', { name: 'Злость' }).click();
  await press(phone, 'Подтвердить чувство и продолжить');
  await sounds('completion');

  // A recording that has come to its end can be played again.
  await phone.evaluate('clip.playbackRate = 16');
  await player('Слушать').waitFor();
  await phone.evaluate('clip.playbackRate = 1');
  await player('Слушать').click();
  await sounds('completion');
  await phone.getByRole('radio', { name: 'Немного спокойнее' }).click();
  await press(phone, 'Закончить');
  await reads(phone, 'Практика пройдена');
  assert(await phone.evaluate('clip.paused'));
});
