/*
 * Takes one message from the partner through the dialogue: it arrives, is read and answered, and
 * is still there after a search.
 */
import { chatMessage } from '@/store/testing/pairState';
import { pairedWalk } from './walk';

pairedWalk('a message is read, answered and searched for', async (phone, { partnerSends }) => {
  await partnerSends({ type: 'MESSAGE', message: chatMessage({ from: 'partner', text: 'Чай?' }) });
  // The label carries the unread count, so this step waits until the message has reached the
  // phone.
  await phone.tap('tab', 'Диалог, непрочитанных: 1');
  await phone.reads(/^Чай\?/);
  await phone.write('Сообщение', 'С мятой');
  await phone.press('Отправить сообщение');
  await phone.reads(/^С мятой/);
  await phone.press('Поиск в чате');
  await phone.write('Поиск по переписке', 'мят');
  await phone.press('Закрыть поиск');
  // The search was for «мят», which is in «С мятой» but not in «Чай?».
  await phone.reads(/^Чай\?/);
});
