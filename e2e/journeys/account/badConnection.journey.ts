import type { Page } from 'playwright-core';
import type { Line } from '@/e2e/harness/backEnd';
import { journey } from '@/e2e/harness/journey';
import {
  accepting,
  anna,
  arrive,
  boris,
  goOn,
  invitationCode,
  inviting,
  isTogether,
  joining,
  notifications,
  reads,
  remembers,
  reopen,
  type Stop,
  signingUp,
  write,
} from '@/e2e/harness/people';

/** On every page the application is closed and opened again, and the first try to reach the server fails. */
async function struggle(phone: Page, line: Line, way: Stop[]) {
  for (const stop of way) {
    await arrive(phone, stop);
    await reopen(phone);
    await remembers(phone, stop);
    for (const [name, text] of Object.entries(stop.askedAnew ?? {})) await write(phone, name, text);
    if (stop.online) {
      line.fail();
      await goOn(phone, stop);
      await reads(phone, 'Нет связи. Проверь интернет и попробуй ещё раз.');
      line.work();
    }
    await goOn(phone, stop);
  }
}

journey('nobody has to start over', async ({ openPhone, newLine, mailedCode }) => {
  const [herLine, hisLine] = [await newLine(), await newLine()];
  const [hers, his] = [await openPhone({ line: herLine }), await openPhone({ line: hisLine })];
  await Promise.all([
    struggle(hers, herLine, [...signingUp(anna, mailedCode), inviting]),
    struggle(his, hisLine, signingUp(boris, mailedCode)),
  ]);
  await struggle(his, hisLine, [joining(await invitationCode(hers))]);
  await arrive(his, accepting);
  hisLine.fail();
  await goOn(his, accepting);
  await reads(his, 'Нет связи. Проверь интернет и попробуй ещё раз.');
  hisLine.work();
  // The server has carried out his request, and only its reply was lost. So he has joined her, and the application goes
  // on to the next page.
  await struggle(his, hisLine, [notifications]);
  await isTogether(his);
  await struggle(hers, herLine, [notifications]);
  await isTogether(hers);
});
