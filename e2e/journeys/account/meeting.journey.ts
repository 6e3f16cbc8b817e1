/*
 * Brings two new people together on two phones, from registration to the main screen, by a code
 * that she reads out and he types in. Her phone's analytics events are collected from the start,
 * and at the end they must hold no exception.
 */
import assert from 'node:assert/strict';
import { setTimeout as pause } from 'node:timers/promises';
import { journey } from '@/e2e/harness/journey';
import {
  accepting,
  anna,
  boris,
  invitation,
  invitationCode,
  inviting,
  isAlone,
  isTogether,
  joining,
  notifications,
  reads,
  signingUp,
  walk,
} from '@/e2e/harness/people';
import { setVisibility } from '@/e2e/harness/phone';
import { measure } from '@/e2e/steps/analytics';

journey('two people meet in the application', async ({ openPhone, mailedCode }) => {
  const hers = await openPhone();
  const measured = await measure(hers);
  await walk(hers, [...signingUp(anna, mailedCode), inviting]);
  const code = await invitationCode(hers);
  await walk(hers, [invitation, notifications]);
  await isAlone(hers);

  const his = await openPhone();
  await walk(his, [...signingUp(boris, mailedCode), joining(code)]);
  await reads(his, 'Тебя приглашает');
  // This text goes away by itself, so the test begins to wait for it before he joins.
  const news = reads(hers, 'Ваш партнёр теперь с вами в «Kerno».');
  await walk(his, [accepting, notifications]);
  await Promise.all([news, isTogether(his)]);
  await isTogether(hers);

  await setVisibility(hers, 'hidden');
  // The list fills while the phone runs. Checked before this event has come, it could lack
  // exceptions simply because they were still on their way.
  while (!measured.some(({ event }) => event === 'app_backgrounded')) await pause(100);
  assert.deepEqual(
    measured.filter(({ event }) => event === '$exception'),
    [],
  );
});
