import { journey } from './journey';
import {
  accepting,
  anna,
  boris,
  invitation,
  invitationCode,
  inviting,
  joining,
  notifications,
  reads,
  sees,
  signingUp,
  walk,
  welcome,
} from './people';

journey('two people meet in the application', async ({ openPhone, mailedCode, picture }) => {
  const hers = await openPhone();
  await sees(hers, welcome.heading);
  await picture(hers, 'welcome');
  await walk(hers, [...signingUp(anna, mailedCode), inviting]);
  const code = await invitationCode(hers);
  await picture(hers, 'invitation');
  await walk(hers, [invitation, notifications]);
  await sees(hers, 'Анна');

  const his = await openPhone();
  await walk(his, [...signingUp(boris, mailedCode), joining(code)]);
  await reads(his, 'Тебя приглашает');
  await walk(his, [accepting, notifications]);
  await sees(his, 'Борис и Анна');
  await reads(hers, 'Ваш партнёр теперь с вами в «Kerno».');
  await sees(hers, 'Анна и Борис');
  await picture(his, 'main-screen');
});
