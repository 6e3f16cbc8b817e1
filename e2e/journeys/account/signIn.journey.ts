/*
 * Signs in through the page with accounts that are made, and where needed paired, by direct calls
 * beforehand. The first journey is one chain: a wrong password, a reset with a code that has aged,
 * a reset with a new code, a restart while requests hang, and a second phone without storage. The
 * password set by the reset is the one that the later sign-ins use, so the parts can't be
 * reordered. The second journey spends an invitation first and then tries it from a new account.
 */
import { journey } from '@/e2e/harness/journey';
import {
  anna,
  boris,
  isTogether,
  joining,
  press,
  reads,
  reopen,
  sees,
  signingUp,
  walk,
  write,
} from '@/e2e/harness/people';
import { blockStorage } from '@/e2e/harness/phone';

const HOUR = 60 * 60_000;

journey('a finished account is at home on every phone', async (world) => {
  const { openPhone, newAccount, mailedCode, passTime, expectError } = world;
  expectError(/status of 40[03]/);
  const { code } = await (await newAccount('Анна', anna.email)).call('invite_create');
  await (await newAccount('Борис', boris.email)).call('invite_accept', { code });

  const phone = await openPhone();
  await press(phone, 'Уже есть аккаунт? Войти');
  await press(phone, 'Продолжить с email');
  await write(phone, 'Email', anna.email);
  await write(phone, 'Пароль', 'correct mouse');
  await press(phone, 'Войти');
  await reads(phone, 'Email или пароль не подошли.');

  await press(phone, 'Забыли пароль?');
  await press(phone, 'Восстановить пароль');
  await sees(phone, 'Новый пароль');
  // The code is taken before the clock moves, so it is two hours old when it is entered. The later
  // `mailedCode` call comes after the resend and picks up the new one.
  const forgotten = mailedCode(anna.email);
  await passTime(2 * HOUR);
  await reopen(phone);
  await write(phone, 'Код из письма', forgotten);
  await write(phone, 'Новый пароль', 'battery staple');
  await press(phone, 'Сохранить пароль');
  await reads(phone, 'Код не подошёл или истёк. Запроси новый.');
  await press(phone, 'Отправить код ещё раз');
  await reads(phone, 'Новый код отправлен. Проверь почту.');
  await write(phone, 'Код из письма', mailedCode(anna.email));
  // The new password isn't typed again. The form must have kept `battery staple` through the
  // refusal and the resend, because the next sign-in uses it.
  await press(phone, 'Сохранить пароль');
  await reads(
    phone,
    'Пароль изменён. Войди с новым паролем. Если был подключён Telegram, подключи его ещё раз в профиле.',
  );
  await write(phone, 'Пароль', 'battery staple');
  await press(phone, 'Войти');
  await isTogether(phone);

  // The application starts again, while the server answers nothing.
  await phone.context().route('**/v1/**', () => {});
  // The empty route handler neither fulfils nor aborts, so requests hang instead of failing. The
  // pair's screen has to appear without waiting for them.
  await reopen(phone);
  await isTogether(phone);

  const forgetful = await openPhone();
  // `blockStorage` also takes away `BroadcastChannel`, and the sign-in service's client complains in the console.
  expectError(/BroadcastChannel/);
  await blockStorage(forgetful);
  // The page had loaded before its storage was blocked. Only a reload starts the application under
  // the block.
  await reopen(forgetful);
  await press(forgetful, 'Уже есть аккаунт? Войти');
  await press(forgetful, 'Продолжить с email');
  await write(forgetful, 'Email', anna.email);
  await write(forgetful, 'Пароль', 'battery staple');
  await press(forgetful, 'Войти');
  await isTogether(forgetful);
  await reads(forgetful, 'Браузер ничего не сохраняет');
});

journey('an invitation is for one', async ({ openPhone, newAccount, mailedCode, expectError }) => {
  expectError(/status of 400/);
  const { code } = await (await newAccount('Борис', boris.email)).call('invite_create');
  // Вера uses up the code, so the sign-up below arrives with one that is already spent.
  await (await newAccount('Вера', 'vera@example.com')).call('invite_accept', { code });
  const phone = await openPhone();
  await walk(phone, [...signingUp(anna, mailedCode), joining(code)]);
  await reads(phone, 'Приглашение уже использовано или истекло. Попроси новую ссылку.');
});
