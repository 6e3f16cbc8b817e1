/*
 * Ends a session by changing the password through another client, then checks what the signed-out
 * page shows and keeps. The first journey follows one phone from Анна to Борис and back: her
 * unsent message and draft must stay hidden from him and return with her. Its steps share that
 * phone's storage, so their order matters. The second journey uses two windows of one browser
 * context, which must lose the session together and gain the next one together.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import type { PairState } from '@/domain/records/pairState';
import { eventually } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import { anna, boris, isTogether, PASSWORD, press, reads, sees, write } from '@/e2e/harness/people';
import { setVisibility } from '@/e2e/harness/phone';
import { field, messages, openDialogue, write as say } from '@/e2e/steps/dialogue';
import { plannedReminders } from '@/e2e/steps/notices';

const HOUR = 60 * 60_000;
const OVER = 'Срок входа истёк. Войди снова.';

/**
 * Expects the email form to be open already, and returns only when the pair's screen is there, so
 * callers can go on at once.
 */
async function signIn(phone: Page, email: string, password: string) {
  await write(phone, 'Email', email);
  await write(phone, 'Пароль', password);
  await press(phone, 'Войти');
  await isTogether(phone);
}

journey('a new password on one phone signs out the other, and loses nothing', async (world) => {
  const { newAccount, openPhone, newLine, passTime, expectError } = world;
  expectError(/status of 40[013]/);
  const she = await newAccount('Анна', anna.email);
  const { code } = await she.call('invite_create');
  await (await newAccount('Борис', boris.email)).call('invite_accept', { code });
  // Reads the messages from the server through `she`, not from the phone, so a text that only
  // waits on the phone isn't among them. The session is refreshed first because the journey moves
  // the clock by two hours between calls.
  const texts = async () => {
    await she.client.auth.refreshSession();
    const { state }: { state: PairState } = await she.call('state');
    return state.messages.map(({ text }) => text);
  };

  const line = await newLine();
  const phone = await openPhone({ line });
  await press(phone, 'Уже есть аккаунт? Войти');
  await press(phone, 'Продолжить с email');
  await signIn(phone, anna.email, PASSWORD);
  // Reminders have to exist before the sign-out. Otherwise the empty list expected later would
  // prove nothing.
  await eventually(async () => assert.notDeepEqual(await plannedReminders(phone), []));

  // This phone has no connection while she chooses another password on her new one.
  line.drop();
  await openDialogue(phone);
  await say(phone, 'Из туннеля');
  await field(phone).fill('И ещё');
  // The change goes through her other client while the phone's line is down, so the phone finds
  // out only after it is connected again.
  await she.client.auth.updateUser({ password: 'battery staple' });
  line.work();
  await phone.evaluate(`dispatchEvent(new Event('online'))`);
  await reads(phone, OVER);
  await eventually(async () => assert.deepEqual(await plannedReminders(phone), []));

  // She looks her password up in another application.
  await write(phone, 'Пароль', 'battery');
  await setVisibility(phone, 'hidden', 'visible');
  // Nothing is expected to change here, so there is no event to wait for. The pause gives a reload
  // or a cleared form time to happen before the field is read.
  await phone.waitForTimeout(500);
  assert.equal(await phone.getByRole('textbox', { name: 'Пароль' }).inputValue(), 'battery');
  await press(phone, 'Забыли пароль?');
  await press(phone, 'Восстановить пароль');
  await sees(phone, 'Новый пароль');
  assert.equal(await phone.getByText(OVER).count(), 0);
  await press(phone, 'Назад');
  await press(phone, 'Назад');

  // Борис borrows the phone, and signs in on it.
  await signIn(phone, boris.email, PASSWORD);
  await openDialogue(phone);
  // The message and the draft were left on this phone by Анна. Борис must see neither, and the
  // next check on the server shows that his session hasn't sent her message either.
  assert.equal(await messages(phone, 'Из туннеля').count(), 0);
  assert.equal(await field(phone).inputValue(), '');
  assert.ok(!(await texts()).includes('Из туннеля'));
  await phone.getByRole('button', { name: /^Вернуться/ }).click();
  await press(phone, 'Профиль и участники');
  await press(phone, 'Выйти из аккаунта');
  await press(phone, 'Выйти');

  // Two hours later, Анна signs in on her phone again.
  await passTime(2 * HOUR);
  await press(phone, 'Продолжить с email');
  await signIn(phone, anna.email, 'battery staple');
  // Nobody writes the message again. It has to leave the phone's own storage once Анна is back,
  // and the draft and the reminders have to return as well.
  await eventually(async () => assert.ok((await texts()).includes('Из туннеля')));
  await eventually(async () => assert.notDeepEqual(await plannedReminders(phone), []));
  await openDialogue(phone);
  await eventually(async () => assert.equal(await field(phone).inputValue(), 'И ещё'));
});

journey('a session that has ended is over in both windows, and the next one in neither', async (world) => {
  const { newAccount, openPhone, expectError } = world;
  expectError(/status of 40[013]/);
  const she = await newAccount('Анна', anna.email);
  const { code } = await she.call('invite_create');
  await (await newAccount('Борис', boris.email)).call('invite_accept', { code });
  const first = await openPhone();
  await press(first, 'Уже есть аккаунт? Войти');
  await press(first, 'Продолжить с email');
  await signIn(first, anna.email, PASSWORD);
  // A page of the same context shares storage with the first, so it is signed in without a form.
  const second = await first.context().newPage();
  await second.goto(first.url());
  await isTogether(second);

  await she.client.auth.updateUser({ password: 'battery staple' });
  await first.evaluate(`dispatchEvent(new Event('online'))`);
  await reads(first, OVER);
  // Only the first window was given the `online` event. The second must show the end of the
  // session without being touched.
  await reads(second, OVER);

  await signIn(first, anna.email, 'battery staple');
  await isTogether(second);
  // Another window of this browser was asleep, and tells the others only now that the old session has ended. That must
  // not end the new one. A page without the application plays that window.
  await (await first.context().newPage()).goto(`${new URL(first.url()).origin}/robots.txt`);
  // `at(-1)` is the page opened last, the one on `robots.txt`. It has the application's origin,
  // without which its `BroadcastChannel` wouldn't reach the two windows.
  await first
    .context()
    .pages()
    .at(-1)
    ?.evaluate(`
    new BroadcastChannel('sb-brenta-local-auth-token').postMessage({ event: 'SIGNED_OUT', session: null })`);
  // Both windows already show the pair, so checking at once would pass before the message had any
  // effect.
  await first.waitForTimeout(500);
  for (const window of [first, second]) await isTogether(window);
});
